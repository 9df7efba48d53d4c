import { state, type Readable } from '../../../shared/state.ts';

export interface Loader {
  show(text?: string): void;
  hide(): void;
  /** Null while nothing is waited for. */
  current: Readable<{ text?: string } | null>;
}

export function createLoader(): Loader {
  const current = state<{ text?: string } | null>(null);
  return {
    current,
    show: (text) => current.set({ text }),
    hide: () => current.set(null),
  };
}
