/** If more files than this fail together, there is a reason: to run them again would cost time and tell nothing. */
const MOST = 5;

/**
 * The files to play once more.
 * @param {import('./outcomes.mjs').Outcome[]} outcomes
 */
export function filesToRepeat(outcomes) {
  const files = new Set(outcomes.filter(({ error }) => error !== undefined).map(({ file }) => file));
  // An error without a file can't be played again, and must not be forgotten.
  return files.size > MOST || files.has('') ? [] : [...files];
}

/**
 * What held once has passed, and is unsteady when it also failed.
 * @param {import('./outcomes.mjs').Outcome[][]} runs
 */
export function judge(...runs) {
  const all = new Map();
  for (const outcome of runs.flat()) {
    const key = JSON.stringify([outcome.file, outcome.name]);
    all.set(key, [...(all.get(key) ?? []), outcome]);
  }
  const result = { passed: 0, failures: [], unsteady: [] };
  for (const outcomes of all.values()) {
    const failure = outcomes.find(({ error }) => error !== undefined);
    const hasHeld = outcomes.some(({ error }) => error === undefined);
    if (!hasHeld) result.failures.push(failure);
    else if (failure) result.unsteady.push(failure);
    // An outcome without a name is no test.
    if (hasHeld && outcomes[0].name) result.passed += 1;
  }
  return result;
}
