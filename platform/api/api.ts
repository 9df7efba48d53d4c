import { Hono } from 'hono';
import type { MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { HTTPException } from 'hono/http-exception';

import type { Platform } from '../platform.ts';
import { auth } from './auth.ts';
import { calls } from './calls.ts';
import { connection } from './connection.ts';
import { features } from './features.ts';
import { files } from './files.ts';
import { logging } from './logging.ts';
import { scheduling } from './scheduling.ts';
import { training } from './training.ts';
import { users } from './users.ts';

/** Adds the routes of one family of REST calls. */
export type ApiFamily = (api: Hono, platform: Platform) => void;

const FAMILIES: ApiFamily[] = [
  auth,
  users,
  features,
  connection,
  calls,
  scheduling,
  files,
  training,
  logging,
];

/** Answers hold tokens and personal data: no cache may keep them. */
const privately: MiddlewareHandler = async (c, next) => {
  await next();
  c.header('Cache-Control', 'no-store');
};

export function createApi(platform: Platform) {
  const api = new Hono();
  api.use('/api/*', bodyLimit({ maxSize: 1024 * 1024 }));
  api.use('/auth/*', bodyLimit({ maxSize: 64 * 1024 }));
  api.use('/api/*', privately);
  api.use('/auth/*', privately);
  for (const family of FAMILIES) family(api, platform);
  api.all('/api/*', (c) => c.json({ message: 'NotFound' }, 404));
  api.all('/auth/*', (c) => c.json({ message: 'NotFound' }, 404));
  api.onError((error, c) => {
    if (error instanceof HTTPException) return c.json({ message: error.message }, error.status);
    console.error(`${c.req.method} ${c.req.path}:`, error);
    return c.json({ message: 'InternalError' }, 500);
  });
  return api;
}
