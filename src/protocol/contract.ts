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

/** REST calls by method and path, `'GET /api/announcements/:id'`, each with its `answer`, `body` and `query`. */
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

/** A message as it comes from others: the contract names its fields, but whoever receives it checks each. */
export type Unchecked<Message> = { [Field in keyof Message]?: unknown };
