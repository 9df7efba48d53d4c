import { combineReducers, legacy_createStore, type Reducer as ReduxReducer, type Store } from 'redux';

import { conference } from '../features/conference/conferenceSlice.ts';
import { join } from '../features/sessions/joinSlice.ts';
import { remoteService, remoteServiceLocal } from '../features/sessions/remoteServiceSlice.ts';
import { keepSaved, withSaved } from './savedSlices.ts';
import { settings } from './settingsSlice.ts';
import type { Action } from './slice.ts';
import { features, me } from './userSlice.ts';

/** One slice a feature. */
const reducers = {
  settings,
  user: combineReducers({ me }),
  features,
  conference,
  remoteService,
  remoteServiceLocal,
  join,
};

export type WidgetsState = { [Slice in keyof typeof reducers]: ReturnType<(typeof reducers)[Slice]> };

/** Is called by the store instead of reaching the reducers; it dispatches records when it likes. */
export type AsyncAction<Result = void> = (dispatch: Dispatch, getState: () => WidgetsState) => Result;

interface Dispatch {
  <Result>(action: AsyncAction<Result>): Result;
  (action: Action): Action;
}

export type WidgetsStore = Omit<Store<WidgetsState, Action>, 'dispatch'> & { dispatch: Dispatch };

export function createWidgetsStore(storage: Storage = localStorage): WidgetsStore {
  const reducer = combineReducers(reducers) as unknown as ReduxReducer<WidgetsState, Action>;
  const initial = reducer(undefined, { type: 'START' });
  const store = legacy_createStore(reducer, withSaved(initial, storage));
  keepSaved(store, storage);

  const dispatch = ((action: Action | AsyncAction<unknown>) =>
    typeof action === 'function' ? action(dispatch, store.getState) : store.dispatch(action)) as Dispatch;
  return { ...store, dispatch };
}
