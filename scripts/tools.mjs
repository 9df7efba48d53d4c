import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));

const windows = process.platform === 'win32';

/** Runs a command in the project's folder and resolves with its exit code. */
export function run(command, args, options = {}) {
  return new Promise((resolve, reject) => {
    const child = spawn(command, args, { cwd: root, stdio: 'inherit', shell: windows, ...options });
    child.on('error', reject);
    child.on('exit', (code) => resolve(code ?? 1));
  });
}

async function must(command, args) {
  const code = await run(command, args);
  if (code !== 0) {
    console.error(`\n"${command} ${args.join(' ')}" failed; its own words stand above.`);
    process.exit(code);
  }
}

function contentHash(paths) {
  const hash = createHash('sha256');
  const add = (path) => {
    const full = join(root, path);
    if (!existsSync(full)) return;
    if (statSync(full).isDirectory()) {
      for (const name of readdirSync(full).toSorted()) add(join(path, name));
    } else {
      hash.update(path).update(readFileSync(full));
    }
  };
  for (const path of paths) add(path);
  return hash.digest('hex');
}

/** Does the work unless it was done before for the same files and build settings. */
async function onceFor(stampFile, paths, work) {
  const stamp = join(root, stampFile);
  const settings = Object.keys(process.env).filter((name) => name.startsWith('VITE_'));
  const now = contentHash(paths) + JSON.stringify(process.env, settings.toSorted());
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === now) return;
  await work();
  writeFileSync(stamp, now);
}

/** npm notes in a second lock file what it really installed. */
function isInstalled() {
  const packages = (path) => JSON.parse(readFileSync(join(root, path), 'utf8')).packages;
  if (!existsSync(join(root, 'node_modules/.package-lock.json'))) return false;
  const present = packages('node_modules/.package-lock.json');
  return Object.entries(packages('package-lock.json')).every(
    ([path, { version, optional }]) => path === '' || optional || present[path]?.version === version,
  );
}

export async function install() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    console.error(`Node ${process.versions.node} is too old: please install Node 20.19 or newer.`);
    process.exit(1);
  }
  if (isInstalled()) return;
  console.log('Installing what the project needs …');
  await must('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']);
}

const sources = [
  'src',
  'platform',
  'public',
  'widgets',
  'components',
  'assets',
  'scripts',
  'index.html',
  'package-lock.json',
  'tsconfig.json',
  'vite.config.ts',
  'vite.platform.config.ts',
];

export async function build() {
  await onceFor('dist/.built', sources, async () => {
    console.log('Building …');
    await must('npx', ['vite', 'build', '--logLevel', 'warn']);
    await must('npx', ['vite', 'build', '--config', 'vite.platform.config.ts', '--logLevel', 'warn']);
  });
}
