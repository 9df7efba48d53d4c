import { writeFileSync } from 'node:fs';

/**
 * What became of one test; without a name, of its file as such. Only a failed one has an error.
 * @typedef {{ file: string, name: string, error?: string }} Outcome
 */

const inShort = ({ message = '', stacks = [] }) =>
  message.split('\n')[0] + (stacks[0] ? ` (line ${stacks[0].line})` : '');

const hasEnded = (module) => ['passed', 'failed', 'skipped'].includes(module.state());

/** A reporter: writes all outcomes into the file that the setting OUTCOMES names. */
export default class OutcomeReporter {
  onTestRunEnd(modules, unhandled) {
    // When a test's process breaks off, its error names no file, and the file has not ended.
    const stray = unhandled.filter((error) => !error.VITEST_TEST_PATH);
    const outcomes = modules.flatMap((module) => {
      const file = module.relativeModuleId;
      const tests = [...module.children.allTests()]
        .map((test) => ({ name: test.fullName, ...test.result() }))
        .filter(({ state }) => state === 'passed' || state === 'failed')
        .map(({ name, state, errors }) => ({
          file,
          name,
          error: state === 'failed' ? inShort(errors[0]) : undefined,
        }));
      const [error] = [
        ...[module, ...module.children.allSuites()].flatMap((suite) => suite.errors()),
        ...unhandled.filter((error) => error.VITEST_TEST_PATH === module.moduleId),
        ...(hasEnded(module) ? [] : stray),
      ];
      if (error) return [...tests, { file, name: '', error: inShort(error) }];
      return hasEnded(module) ? [...tests, { file, name: '' }] : tests;
    });
    if (stray.length > 0 && modules.every(hasEnded))
      outcomes.push({ file: '', name: '', error: inShort(stray[0]) });
    writeFileSync(process.env.OUTCOMES, JSON.stringify(outcomes));
  }
}
