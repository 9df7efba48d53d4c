import type { KeptWork } from '../../protocol/bridge.ts';
import type { ShellBridge } from './bridge.ts';
import type { WidgetsStore } from './store/store.ts';

export interface WidgetsKeptWork extends KeptWork {
  /**
   * Keeps what `read` answers, anew whenever one of its fields is another one in the store, until `signal` ends. When
   * `read` answers null, nothing is left to keep.
   */
  follow(name: string, read: () => object | null, options: { signal: AbortSignal }): void;
}

/** The shell keeps it, for this frame goes with its page. */
export function createKeptWork(
  shellBridge: Pick<ShellBridge, 'on'>,
  store: Pick<WidgetsStore, 'subscribe'>,
): WidgetsKeptWork {
  let shell: KeptWork | undefined;
  shellBridge.on('communication:data', ({ keptWork = shell }) => (shell = keptWork));

  const keep: KeptWork['keep'] = (name, work) => shell?.keep(name, work);
  const drop: KeptWork['drop'] = (name) => shell?.drop(name);

  return {
    names: () => shell?.names() ?? [],
    find(name) {
      const work = shell?.find(name);
      // Made in this window: a date of another one is no `Date` here.
      return work && structuredClone(work);
    },
    keep,
    drop,
    follow(name, read, { signal }) {
      let kept = read();
      const stop = store.subscribe(() => {
        const work = read();
        if (isSame(work, kept)) return;
        kept = work;
        if (work) keep(name, work);
        else drop(name);
      });
      signal.addEventListener('abort', stop);
    },
  };
}

const isSame = (one: object | null, other: object | null) =>
  one === other ||
  (one && other && Object.entries(one).every(([field, value]) => value === Reflect.get(other, field)));
