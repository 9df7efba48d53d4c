/** `type` is the family and the name, such as "SETTINGS/SETTINGS_TOKEN". Every action reaches every slice. */
export interface Action {
  type: string;
  payload?: any;
}

type Reducer<State> = (state: State | undefined, action: Action) => State;

/** A slice's reducer as a table: action type to what becomes of the slice. Other types leave the same object. */
export const slice =
  <State>(initial: State, handlers: Record<string, (state: State, payload: any) => State>): Reducer<State> =>
  (state = initial, { type, payload }) =>
    Object.hasOwn(handlers, type) ? handlers[type]!(state, payload) : state;
