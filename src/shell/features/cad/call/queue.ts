const CHECK_PAUSE = 100;

interface Needs<Task> {
  run(task: Task): void;
  isBusy(): boolean;
  /** Everything that had arrived has run. */
  onDrained(): void;
  signal: AbortSignal;
}

/** Runs tasks in the order of their arrival, one in a turn of the event loop, and none while the scene is busy. */
export function createQueue<Task>({ run, isBusy, onDrained, signal }: Needs<Task>) {
  const waiting: Task[] = [];
  let check: ReturnType<typeof setTimeout> | undefined;

  function checkIn(time: number) {
    clearTimeout(check);
    if (!signal.aborted) check = setTimeout(next, time);
  }

  function next() {
    const [task] = waiting;
    if (task === undefined) {
      check = undefined;
      return onDrained();
    }
    if (isBusy()) return checkIn(CHECK_PAUSE);
    // The next command is planned before this one runs, so that commands which it issues take their turn after it.
    checkIn(0);
    waiting.shift();
    run(task);
  }

  signal.addEventListener('abort', () => clearTimeout(check));

  return {
    add(task: Task) {
      waiting.push(task);
      if (check === undefined && !signal.aborted) next();
    },
    hasWaiting: () => waiting.length > 0,
    isDrained: () => check === undefined,
    /** Begins after a pause, with these ahead of what is waiting. */
    restart(tasks: Task[]) {
      waiting.unshift(...tasks);
      checkIn(CHECK_PAUSE);
    },
  };
}
