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
    if (result.failures.length > 0) console.log('\nSo much failed that nothing is played once more.');
    return result;
  }
  console.log(`\n=== Once more, one after the other: ${again.join(', ')}`);
  // A run with three more failures isn't unsteady but broken, and each failure can take minutes.
  return judge(first, await play('node', [...browser, '--no-file-parallelism', '--bail=3', ...again]));
}

async function check(...args) {
  const code = await run('npx', args);
  if (code === 0) return { passed: 1, failures: [], unsteady: [] };
  return { passed: 0, failures: [{ file: args[0], name: '', error: `ended with ${code}` }], unsteady: [] };
}

const steps = {
  Types: () => check('tsc', '--noEmit'),
  Lint: () => check('oxlint'),
  Format: () => check('oxfmt', '--check'),
  'Unit tests': async () => judge(await play('npx', ['vitest', 'run'])),
  'In the browser': playStories,
};

/** Names each test again, since the long output above may have been cut off. */
function tell(heading, outcomes) {
  if (outcomes.length > 0) console.log(`\n${heading}`);
  for (const { file, name, error } of outcomes) console.log(`- ${file}${name && ` > ${name}`}: ${error}`);
}

await install();
let passed = 0;
const failures = [];
const unsteady = [];
for (const [name, step] of Object.entries(steps)) {
  console.log(`\n=== ${name}`);
  const result = await step();
  passed += result.passed;
  failures.push(...result.failures);
  unsteady.push(...result.unsteady);
}
rmSync(folder, { recursive: true, force: true });
tell('Unsteady, for they failed once and held once:', unsteady);
tell('Failed:', failures);
console.log(`\n${passed} passed, ${failures.length} failed`);
process.exitCode = failures.length > 0 ? 1 : 0;
