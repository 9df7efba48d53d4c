type Listener<T> = (payload: T) => void;

export interface Events {
  /** Listens until the returned function is called or `signal` ends. */
  on<T = any>(name: string, listener: Listener<T>, options?: { signal?: AbortSignal }): () => void;
  send(name: string, payload?: unknown): void;
}

/** Named messages between parts that don't know each other. A listener that fails doesn't keep others from hearing. */
export function events(): Events {
  const listeners = new Map<string, Set<{ hear: Listener<any> }>>();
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
    send(name, payload) {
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
