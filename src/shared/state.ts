/** A value to read and to follow. */
export interface Readable<T> {
  get(): T;
  /** Tells of each change until the returned function is called. */
  watch(tell: () => void): () => void;
}

/** The same for its owner, who alone changes it. */
export interface State<T> extends Readable<T> {
  set(next: T): void;
}

export function state<T>(value: T): State<T> {
  const watchers = new Set<() => void>();
  return {
    get: () => value,
    set(next) {
      if (Object.is(next, value)) return;
      value = next;
      // Those there now, less whom another one ends meanwhile.
      for (const tell of [...watchers]) if (watchers.has(tell)) tell();
    },
    watch(tell) {
      watchers.add(tell);
      return () => {
        watchers.delete(tell);
      };
    },
  };
}
