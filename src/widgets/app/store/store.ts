import { legacy_createStore, type Store } from 'redux';

import type { FeatureList } from '../../../protocol/bridge.ts';
import { settingsSlice, type Settings } from '../settings/settingsSlice.ts';
import { featuresSlice, meSlice, type Me } from '../user/userSlice.ts';
import { keepSaved, savedFields } from './savedSlices.ts';
import { withSlice, type Action, type Slice } from './slice.ts';

/** What is always there. A feature's part is read with its slice's `of`. */
export interface WidgetsState {
  settings: Settings;
  user: { me: Me };
  features: FeatureList;
}

/** Is called by the store instead of reaching the slices; it dispatches records when it likes. */
export type AsyncAction<Result = void> = (dispatch: Dispatch, getState: () => WidgetsState) => Result;

interface Dispatch {
  <Result>(action: AsyncAction<Result>): Result;
  (action: Action): Action;
}

export type WidgetsStore = Omit<Store<WidgetsState, Action>, 'dispatch'> & { dispatch: Dispatch };

/** `slices` join at the start, with what an earlier frame saved of them; all others with their first action. */
export function createWidgetsStore(slices: Slice[] = [], storage: Storage = localStorage): WidgetsStore {
  const first = [settingsSlice, meSlice, featuresSlice, ...slices];
  const joined = new Set(first);
  const initial = first.reduce(
    (state, slice) => withSlice(state, slice.name, { ...slice.of(state), ...savedFields(slice, storage) }),
    {} as WidgetsState,
  );

  function reduce(state = initial, action: Action): WidgetsState {
    for (const slice of joined) {
      const next = slice.after(state, action);
      if (next !== slice.of(state)) state = withSlice(state, slice.name, next);
    }
    return state;
  }

  function join(slice: Slice): void {
    if (joined.has(slice)) return;
    if (slice.saved.length) throw new Error(`${slice.name} saves fields: name it in its plugin's slices.`);
    joined.add(slice);
  }

  const store = legacy_createStore(reduce);
  keepSaved(store, first, storage);

  function dispatch<Result>(action: AsyncAction<Result>): Result;
  function dispatch(action: Action): Action;
  function dispatch(action: Action | AsyncAction<unknown>) {
    if (typeof action === 'function') return action(dispatch, store.getState);
    join(action.slice);
    return store.dispatch(action);
  }

  return { ...store, dispatch };
}
