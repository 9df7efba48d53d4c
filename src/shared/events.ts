import type { On, Send } from '../protocol/contract.ts';

export interface Events<Messages> {
  on: On<Messages>;
  send: Send<Messages>;
}

/** The rule of every `on`: `begin` starts to listen and says how to stop, which happens once, when asked or with `signal`. */
export function subscription({ signal }: { signal?: AbortSignal } = {}, begin: () => () => void): () => void {
  if (signal?.aborted) return () => {};
  let stop: (() => void) | undefined = begin();
  const end = () => {
    signal?.removeEventListener('abort', end);
    stop?.();
    stop = undefined;
  };
  signal?.addEventListener('abort', end);
  return end;
}

/** Named messages between parts that don't know each other. A listener that fails doesn't keep others from hearing. */
export function events<Messages>(): Events<Messages> {
  const listeners = new Map<keyof Messages, Set<{ hear(payload: unknown): void }>>();
  return {
    on: (name, listener, options) =>
      subscription(options, () => {
        const entry = { hear: listener };
        const heard = listeners.get(name) ?? new Set();
        listeners.set(name, heard.add(entry));
        return () => heard.delete(entry);
      }),
    send(name, ...[payload]) {
      const heard = listeners.get(name) ?? new Set();
      // Those there now, less whom another one ends meanwhile.
      for (const entry of [...heard]) {
        try {
          if (heard.has(entry)) entry.hear(payload);
        } catch (error) {
          console.error(error);
        }
      }
    },
  };
}
