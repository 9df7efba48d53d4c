import type { On, Send } from '../protocol/contract.ts';

export interface Events<Messages = Record<string, any>> {
  on: On<Messages>;
  send: Send<Messages>;
}

/** Named messages between parts that don't know each other. A listener that fails doesn't keep others from hearing. */
export function events<Messages = Record<string, any>>(): Events<Messages> {
  const listeners = new Map<keyof Messages, Set<{ hear(payload: unknown): void }>>();
  return {
    on(name, listener, { signal } = {}) {
      if (signal?.aborted) return () => {};
      const entry = { hear: listener };
      const heard = listeners.get(name) ?? new Set();
      listeners.set(name, heard.add(entry));
      const end = () => {
        heard.delete(entry);
      };
      signal?.addEventListener('abort', end, { once: true });
      return end;
    },
    send(name, ...[payload]) {
      for (const { hear } of [...(listeners.get(name) ?? [])]) {
        try {
          hear(payload);
        } catch (error) {
          console.error(error);
        }
      }
    },
  };
}
