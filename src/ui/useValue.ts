import { useSyncExternalStore } from 'react';

import type { State } from '../shared/state.ts';

/** The screen's way to read a service's state: draws again when it changes. */
export function useValue<T>(source: Pick<State<T>, 'get' | 'watch'>): T {
  return useSyncExternalStore(source.watch, source.get);
}
