import { Hono, type Context, type Env, type MiddlewareHandler } from 'hono';
import { HTTPException } from 'hono/http-exception';

import type { PathOf, Rest, RestKey } from '../../src/protocol/contract.ts';
import { splitKey } from '../../src/shared/requests/rest.ts';
import { closeAfterRefusal, limitRoute, type RouteLimits } from './limits/requestLimits.ts';
import { sendPacked } from './packed.ts';
import type { Platform } from './platform.ts';
import { bodyOf, listOf } from './request.ts';
import type { Shape, Shaped } from './shape.ts';
import { isNoSpace, tellNoSpace } from './space.ts';

/** One route serves a path however it is asked: with a slash at its end, or with a query that changes the answer. */
type Served<Key extends RestKey> = Rest[Extract<RestKey, Key | `${Key}/` | `${Key}?${string}`>];

/** The fields that any of the calls has in its body or its query. */
type FieldOf<Calls, Part extends string> = Calls extends { [Name in Part]?: infer Fields }
  ? Fields extends object
    ? keyof Fields
    : never
  : never;

/** What a route demands of a request before it runs. */
interface Demands<Key extends RestKey, User, Form> extends RouteLimits {
  /**
   * Refuses who may not ask. It is asked twice: as soon as the request begins, so that nobody sends a long body in vain, and
   * when the body is there, perhaps minutes later.
   */
  who?(c: Context<Env, PathOf<Key>>, platform: Platform): User;
  /** The types of the fields that it takes. A body with others ends the request with 400. */
  body?: Form;
  /** It also takes a request that is nothing but its head. */
  mayBeEmpty?: boolean;
}

/** What came with a request, by the contract's names. */
interface Sent<Calls, User, Form> {
  /** What `who` has found. */
  user: User;
  body: Shaped<Form>;
  /** Nothing came but the head. */
  isEmpty: boolean;
  query: { [Field in FieldOf<Calls, 'query'>]?: string };
  /** The entries of a list in the query; none when it wasn't sent. */
  list(name: FieldOf<Calls, 'query'>): unknown[];
}

/** A route makes the response for a file or a page itself; a text goes as a text, all else as JSON. */
type Answer<Promised> = [Promised] extends [Blob | Document] ? Response : Promised | Instead;

type Handler<Key extends RestKey, User, Form> = (
  c: Context<Env, PathOf<Key>>,
  sent: Sent<Served<Key>, User, Form>,
) => Answer<Served<Key>['answer']> | Promise<Answer<Served<Key>['answer']>>;

/** Declares the route for a call of the contract. */
export interface Route {
  <Key extends RestKey>(key: Key, handle: Handler<Key, undefined, {}>): void;
  <
    Key extends RestKey,
    User = undefined,
    const Form extends { [Field in FieldOf<Served<Key>, 'body'>]?: Shape } = {},
  >(
    key: Key,
    demands: Demands<Key, User, Form>,
    handle: Handler<Key, User, Form>,
  ): void;
}

type AnyHandler = (c: Context, sent: never) => unknown;
type AnyDemands = Demands<RestKey, unknown, Shape>;

/** Adds the routes of one family of REST calls. */
export type ApiFamily = (route: Route, platform: Platform) => void;

/** An answer in place of the promised one: a refusal in a form of its own, or "not modified". */
export class Instead {
  readonly response: Response;

  constructor(response: Response) {
    this.response = response;
  }
}

/** Packs texts and records. Files and pages stay as they are: most are packed already, and some come in parts. */
async function respond(c: Context, answer: unknown): Promise<Response> {
  if (answer instanceof Instead) return answer.response;
  if (answer instanceof Response) return answer;
  const isText = typeof answer === 'string';
  c.header('Content-Type', isText ? 'text/plain; charset=UTF-8' : 'application/json');
  return sendPacked(c, isText ? answer : JSON.stringify(answer ?? {}));
}

/** Answers hold tokens and personal data: no cache may keep them. */
const privately: MiddlewareHandler = async (c, next) => {
  await next();
  if (!c.res.headers.has('Cache-Control')) c.header('Cache-Control', 'no-store');
};

export function createApi(platform: Platform, families: ApiFamily[]) {
  const api = new Hono();

  const route: Route = (key: RestKey, ...rest: [AnyHandler] | [AnyDemands, AnyHandler]) => {
    const [demands, handle]: [AnyDemands, AnyHandler] = rest.length === 1 ? [{}, ...rest] : rest;
    const { method, path: asked } = splitKey(key);
    const path = asked.replace(/\/$/, '');
    api.on(method, path, limitRoute(path, demands, platform), async (c: Context) => {
      const { who, body: shape, mayBeEmpty } = demands;
      who?.(c, platform);
      // A line may break before the whole body is there: that is no fault of the server's.
      const isEmpty = !shape || (await c.req.arrayBuffer().catch(() => undefined))?.byteLength === 0;
      const body = shape && !(mayBeEmpty && isEmpty) ? await bodyOf(c, shape) : {};
      const list = (name: string) => listOf(c, name);
      const sent = { user: who?.(c, platform), body, isEmpty, query: c.req.query(), list };
      return respond(c, await handle(c, sent as never));
    });
  };

  api.use('/api/*', privately, closeAfterRefusal);
  api.use('/auth/*', privately, closeAfterRefusal);
  for (const family of families) family(route, platform);
  api.all('/api/*', (c) => c.json({ message: 'NotFound' }, 404));
  api.all('/auth/*', (c) => c.json({ message: 'NotFound' }, 404));
  api.onError((error, c) => {
    if (error instanceof HTTPException) return error.res ?? c.json({ message: error.message }, error.status);
    if (isNoSpace(error)) {
      tellNoSpace();
      return c.json({ message: 'NoSpace' }, 507);
    }
    console.error(`${c.req.method} ${c.req.path}:`, error);
    return c.json({ message: 'InternalError' }, 500);
  });
  return api;
}
