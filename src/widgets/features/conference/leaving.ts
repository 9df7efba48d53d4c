import { LONGEST_LEAVING } from '../../../protocol/conference.ts';
import { subscription } from '../../../shared/events.ts';
import type { Logger } from '../../app/logger.ts';

/** Returns a promise only when there is something to wait for. */
type LastTask = () => Promise<unknown> | void;

/** Finishes what has to be done before the hang-up. Afterwards the frame is gone. */
export function createLeaving(logger: Pick<Logger, 'error'>) {
  const tasks = new Set<LastTask>();
  let finish: (() => void) | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const fail = (error: unknown) => logger.error('Failed to stop recording on hangup', error);

  function run(task: LastTask): Promise<unknown>[] {
    try {
      const running = task();
      return running ? [running.catch(fail)] : [];
    } catch (error) {
      fail(error);
      return [];
    }
  }

  function stopWaiting(): void {
    const due = finish;
    finish = undefined;
    clearTimeout(timer);
    due?.();
  }

  return {
    addTask: (task: LastTask, options?: { signal?: AbortSignal }) =>
      subscription(options, () => {
        tasks.add(task);
        return () => tasks.delete(task);
      }),

    /** Runs the tasks, then `onFinished`. Returns whether `onFinished` is still to come. */
    begin(onFinished: () => void): boolean {
      const running = [...tasks].flatMap(run);
      finish = onFinished;
      if (running.length === 0) {
        stopWaiting();
        return false;
      }
      timer = setTimeout(stopWaiting, LONGEST_LEAVING);
      void Promise.all(running).then(() => finish === onFinished && stopWaiting());
      return true;
    },

    stopWaiting,
  };
}
