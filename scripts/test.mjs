// Everything that must hold before a change lands, in the order of what fails fastest.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { install, run } from './tools.mjs';

const results = mkdtempSync(join(tmpdir(), 'results-'));
const report = (name) => [
  '--reporter=default',
  '--reporter=json',
  `--outputFile.json=${join(results, name)}`,
];

const steps = [
  { name: 'Types', command: 'npx', args: ['tsc', '--noEmit'] },
  { name: 'Lint', command: 'npx', args: ['oxlint'] },
  { name: 'Format', command: 'npx', args: ['oxfmt', '--check'] },
  { name: 'Unit tests', command: 'npx', args: ['vitest', 'run', ...report('unit.json')], tests: 'unit.json' },
  {
    name: 'In the browser',
    command: 'node',
    args: ['scripts/e2e.mjs', '--project', 'people', '--project', 'size', ...report('e2e.json')],
    tests: 'e2e.json',
  },
];

function counted(file) {
  try {
    const { numPassedTests, numFailedTests, success } = JSON.parse(readFileSync(join(results, file), 'utf8'));
    return { passed: numPassedTests, failed: Math.max(numFailedTests, success ? 0 : 1) };
  } catch {
    return { passed: 0, failed: 1 };
  }
}

await install();
let passed = 0;
let failed = 0;
const failures = [];
for (const { name, command, args, tests } of steps) {
  console.log(`\n=== ${name}`);
  const code = await run(command, args);
  const count = tests ? counted(tests) : { passed: code === 0 ? 1 : 0, failed: code === 0 ? 0 : 1 };
  passed += count.passed;
  failed += code === 0 ? count.failed : Math.max(count.failed, 1);
  if (code !== 0) failures.push(name);
}
rmSync(results, { recursive: true, force: true });
if (failures.length > 0) console.log(`\nFailed: ${failures.join(', ')}`);
console.log(`\n${passed} passed, ${failed} failed`);
process.exitCode = failed > 0 ? 1 : 0;
