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

/**
 * What came with a request, by the contract's names. A body may come minutes after its head: a route that waits for it
 * is run once more when it is there, so that everything the route has looked up is true when it writes.
 */
interface Sent<Calls> {
  /** A route gets the fields whose shape it names; a body that doesn't have it ends the request with 400. */
  body<const Form extends { [Field in FieldOf<Calls, 'body'>]?: Shape }>(shape: Form): Promise<Shaped<Form>>;
  /** Nothing came but the head. */
  isEmpty(): Promise<boolean>;
  query: { [Field in FieldOf<Calls, 'query'>]?: string };
  /** The entries of a list in the query; none when it wasn't sent. */
  list(name: FieldOf<Calls, 'query'>): unknown[];
}

/** A route makes the response for a file or a page itself; a text goes as a text, all else as JSON. */
type Answer<Promised> = [Promised] extends [Blob | Document] ? Response : Promised | Instead;

type Handler<Key extends RestKey> = (
  c: Context<Env, PathOf<Key>>,
  sent: Sent<Served<Key>>,
) => Answer<Served<Key>['answer']> | Promise<Answer<Served<Key>['answer']>>;

/** Declares the route for a call of the contract. */
export type Route = <Key extends RestKey>(key: Key, handle: Handler<Key>, limits?: RouteLimits) => void;

/** Adds the routes of one family of REST calls. */
export type ApiFamily = (route: Route, platform: Platform) => void;

/** In place of the promised answer: a refusal in a form of its own, or "not modified". */
export class Instead {
  readonly response: Response;

  constructor(response: Response) {
    this.response = response;
  }
}

/** Files and pages that a route answers with stay as they are: most are packed already, and some come in parts. */
async function respond(c: Context, answer: unknown): Promise<Response> {
  if (answer instanceof Instead) return answer.response;
  if (answer instanceof Response) return answer;
  const isText = typeof answer === 'string';
  c.header('Content-Type', isText ? 'text/plain; charset=UTF-8' : 'application/json');
  return sendPacked(c, isText ? answer : JSON.stringify(answer ?? {}));
}

/** Thrown at a route that waited for the body: what it knew is old. */
const BODY_CAME = new Error('The route runs again');

async function run<Key extends RestKey>(c: Context, handle: Handler<Key>) {
  let hasCome = false;
  async function arrival() {
    if (hasCome) return;
    await c.req.arrayBuffer().catch(() => undefined);
    hasCome = true;
    throw BODY_CAME;
  }
  const sent = {
    async body(shape: Shape) {
      await arrival();
      return bodyOf(c, shape);
    },
    async isEmpty() {
      await arrival();
      return (await c.req.arrayBuffer()).byteLength === 0;
    },
    query: c.req.query(),
    list: (name: string) => listOf(c, name),
  } as Sent<Served<Key>>;
  try {
    return await handle(c, sent);
  } catch (error) {
    if (error !== BODY_CAME) throw error;
    return handle(c, sent);
  }
}

/** Answers hold tokens and personal data: no cache may keep them. */
const privately: MiddlewareHandler = async (c, next) => {
  await next();
  if (!c.res.headers.has('Cache-Control')) c.header('Cache-Control', 'no-store');
};

export function createApi(platform: Platform, families: ApiFamily[]) {
  const api = new Hono();

  const route: Route = (key, handle, limits = {}) => {
    const { method, path: asked } = splitKey(key);
    const path = asked.replace(/\/$/, '');
    api.on(method, path, limitRoute(path, limits, platform), async (c: Context) =>
      respond(c, await run(c, handle)),
    );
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
