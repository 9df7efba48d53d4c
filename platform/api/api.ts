/*
 * Builds the HTTP API from families of routes, each a function that adds its own to one shared
 * Hono app. Hono runs handlers in the order they were added, so the order in `createApi` matters:
 * size limits and cache headers first, then the families, then the answers for unknown paths.
 * Errors thrown on the way end in one handler that turns them into JSON.
 */
import { Hono, type MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { except } from 'hono/combine';
import { HTTPException } from 'hono/http-exception';

import type { Platform } from '../platform.ts';
import { announcements } from './announcements.ts';
import { auth } from './auth.ts';
import { availability } from './availability.ts';
import { calls } from './calls.ts';
import { connection } from './connection.ts';
import { contacts } from './contacts.ts';
import { contentManagement } from './contentManagement.ts';
import { features } from './features.ts';
import { files } from './files.ts';
import { logging } from './logging.ts';
import { notifications } from './notifications.ts';
import { passwordReset } from './passwordReset.ts';
import { problemReports } from './problemReports.ts';
import { profile } from './profile.ts';
import { qrCodes } from './qrCodes.ts';
import { scheduling } from './scheduling.ts';
import { singleSignOn } from './singleSignOn.ts';
import { training } from './training.ts';
import { users } from './users.ts';

/** Adds the routes of one family of REST calls. */
export type ApiFamily = (api: Hono, platform: Platform) => void;

/**
 * A new family takes effect only once it is listed here.
 */
const FAMILIES: ApiFamily[] = [
  auth,
  passwordReset,
  singleSignOn,
  qrCodes,
  profile,
  notifications,
  announcements,
  users,
  availability,
  contacts,
  features,
  connection,
  calls,
  scheduling,
  files,
  training,
  contentManagement,
  problemReports,
  logging,
];

/** Answers hold tokens and personal data: no cache may keep them. */
const privately: MiddlewareHandler = async (c, next) => {
  // The header is set after the handler has run, so a route that chose its own `Cache-Control`
  // keeps it.
  await next();
  if (!c.res.headers.has('Cache-Control')) c.header('Cache-Control', 'no-store');
};

export function createApi(platform: Platform) {
  const api = new Hono();
  // Uploads have limits of their own, by the kind of file.
  api.use('/api/*', except('/api/files/*', bodyLimit({ maxSize: 1024 * 1024 })));
  // 65,536 bytes, against 1,048,576 for the other calls.
  api.use('/auth/*', bodyLimit({ maxSize: 64 * 1024 }));
  api.use('/api/*', privately);
  api.use('/auth/*', privately);
  // Must come after the middleware above, which would otherwise not run before these routes.
  for (const family of FAMILIES) family(api, platform);
  // Catches what no family answered; placed earlier, it would answer in their stead.
  api.all('/api/*', (c) => c.json({ message: 'NotFound' }, 404));
  api.all('/auth/*', (c) => c.json({ message: 'NotFound' }, 404));
  api.onError((error, c) => {
    // Routes refuse by throwing this, such as `ActionNotPermitted` with 403 for a call; status and
    // message reach the client.
    if (error instanceof HTTPException) return c.json({ message: error.message }, error.status);
    // Anything else is unexpected: the details go to the log, and the client learns only
    // `InternalError`.
    console.error(`${c.req.method} ${c.req.path}:`, error);
    return c.json({ message: 'InternalError' }, 500);
  });
  return api;
}
