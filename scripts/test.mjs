// Everything that must hold before a change lands, in the order of what fails fastest.
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { filesToRepeat, judge } from './tests/unsteady.mjs';
import { install, run } from './tools.mjs';

const folder = mkdtempSync(join(tmpdir(), 'outcomes-'));
const browser = ['scripts/e2e.mjs', '--project', 'people', '--project', 'size'];

/** Runs tests, and tells what became of each. */
async function play(command, args) {
  const file = join(folder, 'outcomes.json');
  rmSync(file, { force: true });
  const reporters = ['--reporter=default', '--reporter=./scripts/tests/outcomes.mjs'];
  const code = await run(command, [...args, ...reporters], { env: { ...process.env, OUTCOMES: file } });
  const outcomes = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : [];
  const isTold = code === 0 || outcomes.some(({ error }) => error !== undefined);
  return isTold ? outcomes : [...outcomes, { file: '', name: '', error: `${command} ended with ${code}.` }];
}

async function playStories() {
  const first = await play('node', browser);
  const again = filesToRepeat(first);
  if (again.length === 0) {
    const result = judge(first);
    if (result.failed > 0) console.log('\nSo much failed that nothing is played once more.');
    return result;
  }
  console.log(`\n=== Once more, one after the other: ${again.join(', ')}`);
  // Whoever fails three times more is not unsteady, and each failure can take minutes.
  return judge(first, await play('node', [...browser, '--no-file-parallelism', '--bail=3', ...again]));
}

async function check(...args) {
  const isGood = (await run('npx', args)) === 0;
  return { passed: isGood ? 1 : 0, failed: isGood ? 0 : 1, unsteady: [] };
}

const steps = {
  Types: () => check('tsc', '--noEmit'),
  Lint: () => check('oxlint'),
  Format: () => check('oxfmt', '--check'),
  'Unit tests': async () => judge(await play('npx', ['vitest', 'run'])),
  'In the browser': playStories,
};

await install();
let passed = 0;
let failed = 0;
const failures = [];
const unsteady = [];
for (const [name, step] of Object.entries(steps)) {
  console.log(`\n=== ${name}`);
  const result = await step();
  passed += result.passed;
  failed += result.failed;
  unsteady.push(...result.unsteady);
  if (result.failed > 0) failures.push(name);
}
rmSync(folder, { recursive: true, force: true });
if (unsteady.length > 0) console.log('\nUnsteady, for they failed once and held once:');
for (const { file, name, error } of unsteady) console.log(`- ${file}${name && ` > ${name}`}: ${error}`);
if (failures.length > 0) console.log(`\nFailed: ${failures.join(', ')}`);
console.log(`\n${passed} passed, ${failed} failed`);
process.exitCode = failed > 0 ? 1 : 0;
