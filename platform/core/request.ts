import type { HttpBindings } from '@hono/node-server';
import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import { callerOf } from './caller.ts';
import { textOf } from './fieldsOf.ts';
import { isModestJson } from './json.ts';
import type { Platform } from './platform.ts';
import type { Records, StoredUser } from './records.ts';
import { hasShape, type Shape } from './shape.ts';

/** Names a client whose user isn't signed in. */
export const SERVICE_COOKIE = 'serviceToken';

export function tokenOf(c: Context) {
  return /^Bearer (\S+)$/.exec(c.req.header('Authorization') ?? '')?.[1] ?? '';
}

/** The user whose token the request carries; without one the request ends with 401. */
export function signedIn(c: Context, { signIns }: Pick<Platform, 'signIns'>, token = tokenOf(c)): StoredUser {
  const user = signIns.user(token);
  if (!user) throw new HTTPException(401, { message: 'Unauthorized' });
  return user;
}

export const isAdministrator = ({ role, hasAdminPrivileges }: StoredUser) =>
  role === 'admin' || hasAdminPrivileges === true;

/** The signed-in administrator; anybody else is refused. */
export function administrator(c: Context, platform: Pick<Platform, 'signIns'>): StoredUser {
  const user = signedIn(c, platform);
  if (!isAdministrator(user)) throw new HTTPException(403, { message: 'Forbidden' });
  return user;
}

/** The address that the request came from. */
export const callerIn = (c: Context<{ Bindings: HttpBindings }>, { settings }: Pick<Platform, 'settings'>) =>
  callerOf(c.env.incoming, settings);

/** Whether the browser's page came over https, which ends at a proxy. */
export const isSecure = (c: Context) => c.req.header('X-Forwarded-Proto') === 'https';

/** Ends the request with 400 and the word for what is wrong with it. */
export function refuse(message: string): never {
  throw new HTTPException(400, { message });
}

export const invalidBody = () => new HTTPException(400, { message: 'InvalidBody' });
export const forbidden = () => new HTTPException(403, { message: 'Forbidden' });
export const conflict = (message: string) => new HTTPException(409, { message });
export const notFound = () => new HTTPException(404, { message: 'NotFound' });

/** Whether the user's own team has an optional feature. */
export const hasFeature = ({ teams }: Records, { team }: Pick<StoredUser, 'team'>, feature: string) =>
  teams.get(team ?? '')?.features.includes(feature) === true;

/** The signed-in user, whose own team has the feature; anybody else is refused. */
export function entitled(
  c: Context,
  platform: Pick<Platform, 'records' | 'signIns'>,
  feature: string,
): StoredUser {
  const user = signedIn(c, platform);
  if (!hasFeature(platform.records, user, feature)) throw forbidden();
  return user;
}

export function found<Entry>(entry: Entry | undefined): Entry {
  if (!entry) throw notFound();
  return entry;
}

/** The JSON in the body; anything of another shape ends the request with 400. */
export async function bodyOf<const Form extends Shape>(c: Context, shape: Form) {
  const body = await c.req
    .arrayBuffer()
    .then((content) => Buffer.from(content))
    .then((bytes): unknown => (isModestJson(bytes) ? JSON.parse(bytes.toString()) : undefined))
    .catch(() => undefined);
  if (!hasShape(body, shape)) throw invalidBody();
  return body;
}

/** No e-mail address is longer. */
const LONGEST_ADDRESS = 320;

/** The e-mail address in a body, as accounts are stored under it. */
export const addressOf = ({ email }: { email?: unknown }) =>
  textOf(email, LONGEST_ADDRESS).trim().toLowerCase();

/** A date in a body, as records keep it; words that are none end the request with 422. */
export function dateOf(value?: string | null): string | undefined {
  if (!value) return undefined;
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) throw new HTTPException(422, { message: 'InvalidDate' });
  return date.toISOString();
}

/**
 * A list in the query: each entry is a `name[]` of its own, and one that is a list itself is JSON. A set's entries come
 * under the bare name.
 */
export function listOf(c: Context, name: string): unknown[] {
  try {
    return [...(c.req.queries(`${name}[]`) ?? []), ...(c.req.queries(name) ?? [])].map((entry) =>
      entry.startsWith('[') ? JSON.parse(entry) : entry,
    );
  } catch {
    throw new HTTPException(400, { message: 'InvalidQuery' });
  }
}
