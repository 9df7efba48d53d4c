import { HTTPException } from 'hono/http-exception';

/** Slow work, one piece at a time. Callers take turns: who brings much waits long, and nobody else does. */
export function createQueue(mostOfOneCaller: number) {
  /** The first caller's first piece is the one that runs. */
  const waiting = new Map<string, (() => Promise<void>)[]>();

  async function runAll() {
    for (const [caller, pieces] of waiting) {
      await pieces[0]!();
      pieces.shift();
      waiting.delete(caller);
      if (pieces.length > 0) waiting.set(caller, pieces);
    }
  }

  return <T>(caller: string, work: () => Promise<T>) =>
    new Promise<T>((resolve, reject) => {
      const pieces = waiting.get(caller) ?? [];
      if (pieces.length >= mostOfOneCaller) throw new HTTPException(503, { message: 'Busy' });
      const isIdle = waiting.size === 0;
      pieces.push(() => Promise.resolve().then(work).then(resolve, reject));
      waiting.set(caller, pieces);
      if (isIdle) void runAll();
    });
}
