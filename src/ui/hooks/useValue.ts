import { useSyncExternalStore } from 'react';

import type { Readable } from '../../shared/state.ts';

/** The screen's way to read a service's state: draws again when it changes. */
export function useValue<T>(source: Readable<T>): T {
  return useSyncExternalStore(source.watch, source.get);
}
