/** Made by a slice's `action`. Every action reaches every slice that has joined the store. */
export interface Action {
  /** The family and the name, such as "SETTINGS/SETTINGS_TOKEN". */
  type: string;
  payload: unknown;
  /** Joins the store with this action, at the latest. */
  slice: Slice;
}

/** One feature's part of the store's state. */
export interface Slice<State extends object = object> {
  /** Its key in the state; that of a sub-slice is dotted: "user.me". */
  name: string;
  saved: readonly string[];
  /** The initial state until the slice has joined. */
  of(state: object): State;
  /** The slice after `action`: the same object for a type that it doesn't handle. */
  after(state: object, action: Action): State;
}

interface SliceOptions<State> {
  /** The fields that outlive the frame. Such a slice joins at the start: its plugin names it in `slices`. */
  saved?: (keyof State & string)[];
}

type PayloadOf<Handler> = Handler extends (state: never, ...payload: infer Payload) => unknown
  ? Payload
  : never;

const at = (tree: object | undefined, key: string): object | undefined => tree && Reflect.get(tree, key);

/** A copy of `state` with `value` under the dotted `name`. */
export function withSlice<Tree extends object>(state: Tree, name: string, value: object): Tree {
  const [key = '', ...rest] = name.split('.');
  return { ...state, [key]: rest.length ? withSlice(at(state, key) ?? {}, rest.join('.'), value) : value };
}

/**
 * A slice as a table: action type to what becomes of it. It joins the store with its first action, so it may load with
 * its screen. `initial` must not depend on when that is: a locale in it is "en", not the current language.
 */
export function slice<
  State extends object,
  Handlers extends Record<string, (state: State, payload: never) => State>,
>(name: string, initial: State, handlers: Handlers, { saved = [] }: SliceOptions<State> = {}) {
  const path = name.split('.');
  const of = (state: object) => (path.reduce(at, state) as State | undefined) ?? initial;

  const made: Slice<State> = {
    name,
    saved,
    of,
    after: (state, { type, payload }) =>
      Object.hasOwn(handlers, type) ? handlers[type]!(of(state), payload as never) : of(state),
  };

  return Object.assign(made, {
    action: <Type extends keyof Handlers & string>(
      type: Type,
      ...[payload]: PayloadOf<Handlers[Type]>
    ): Action => ({ type, payload, slice: made }),
    /** Makes operations that only dispatch: `const changeTitle = sender(dispatch)('TITLE_CHANGED')`. */
    sender:
      (dispatch: (action: Action) => unknown) =>
      <Type extends keyof Handlers & string>(type: Type) =>
      (...[payload]: PayloadOf<Handlers[Type]>): void =>
        void dispatch({ type, payload, slice: made }),
  });
}

/** The handler of an action whose payload holds new values of these fields: `sets<Settings, 'token'>`. */
export const sets = <State, Field extends keyof State>(state: State, fields: Pick<State, Field>): State => ({
  ...state,
  ...fields,
});
