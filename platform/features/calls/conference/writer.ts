const KEPT_EVERY = 2000;
/** At every so many beats all calls are written down, also those that haven't changed, to show that they still run. */
const SIGN_OF_LIFE = 5;

/**
 * Has each running call written down: regularly when it has changed, and at once where its members would lose something
 * if the platform were killed.
 */
export function createWriter<Running extends { version: number }>(
  all: () => Iterable<Running>,
  write: (one: Running) => void,
) {
  const writtenVersions = new WeakMap<Running, number>();
  const due = new Set<Running>();
  let beats = 0;

  function writeDown(one: Running) {
    writtenVersions.set(one, one.version);
    write(one);
  }

  const beat = setInterval(() => {
    const isSignOfLife = beats++ % SIGN_OF_LIFE === 0;
    for (const one of all()) if (writtenVersions.get(one) !== one.version || isSignOfLife) writeDown(one);
  }, KEPT_EVERY).unref();

  return {
    writeAtOnce(one: Running) {
      if (due.size === 0) {
        queueMicrotask(() => {
          for (const waiting of due) writeDown(waiting);
          due.clear();
        });
      }
      due.add(one);
    },
    stop: () => clearInterval(beat),
  };
}
