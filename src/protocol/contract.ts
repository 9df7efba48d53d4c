/**
 * Everything that the shell, the widgets app and the platform tell each other, by name. Each family fills these in its
 * own file, with `declare module './contract.ts'`. A message without a payload has `void`.
 */

/** Socket events that a client emits. */
export interface ToServer {}

/** Socket events that the server emits. */
export interface FromServer {}

/** Bridge messages of the shell. */
export interface ToWidgets {}

/** Bridge messages of the widgets app. */
export interface ToShell {}

/**
 * REST calls by method and path, `'GET /api/announcements/:id'`, each with its `answer`, `body` and `query`. A path
 * stands as it is asked, also with a slash at its end. A file is a `Blob`; what a browser opens, a page or a redirect to
 * one, is a `Document`.
 */
export interface Rest {}

/** Listens until the returned function is called or `signal` ends. */
export type On<Map> = <Name extends keyof Map>(
  name: Name,
  listener: (payload: Map[Name]) => void,
  options?: { signal?: AbortSignal },
) => () => void;

/** The payload may be left out only where the message can do without one. */
export type Send<Map> = <Name extends keyof Map>(
  name: Name,
  ...payload: undefined extends Map[Name] ? [payload?: Map[Name]] : [payload: Map[Name]]
) => void;

/** A message as it comes from others: the contract names its fields, but the receiver must check each of them. */
export type Unchecked<Message> = { [Field in keyof Message]?: unknown };

/** A payload that is `{}`. */
export type Empty = Record<string, never>;

/** What a socket tells its listeners: the server's events, and how its own line fares. */
export interface SocketEvents extends FromServer {
  connect: void;
  /** The line was lost, for this reason. */
  disconnect: string;
}

export type RestKey = keyof Rest;

export type PathOf<Key extends RestKey> = Key extends `${string} ${infer Path}` ? Path : never;

type ParamNames<Path> = Path extends `${string}:${infer Tail}`
  ? Tail extends `${infer Name}/${infer Further}`
    ? Name | ParamNames<Further>
    : Tail
  : never;

export type ParamsOf<Key extends RestKey> = Record<ParamNames<Key>, string>;

export type AnswerOf<Key extends RestKey> = Rest[Key]['answer'];

export type BodyOf<Key extends RestKey> = Rest[Key] extends { body: infer Body } ? Body : never;
