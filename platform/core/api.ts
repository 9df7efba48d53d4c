import { Hono, type MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { except } from 'hono/combine';
import { HTTPException } from 'hono/http-exception';

import { auth } from '../features/account/auth.ts';
import { features } from '../features/account/features.ts';
import { passwordReset } from '../features/account/passwordReset.ts';
import { profile } from '../features/account/profile.ts';
import { qrCodes } from '../features/account/qrCodes.ts';
import { singleSignOn } from '../features/account/singleSignOn.ts';
import { users } from '../features/account/users.ts';
import { announcements } from '../features/announcements/api.ts';
import { calls } from '../features/calls/api.ts';
import { connection } from '../features/connection/api.ts';
import { contacts } from '../features/contacts/api.ts';
import { availability } from '../features/contacts/availability.ts';
import { contentManagement } from '../features/content/contentManagement.ts';
import { files } from '../features/files/api.ts';
import { notifications } from '../features/notifications/api.ts';
import { logging } from '../features/reports/api.ts';
import { problemReports } from '../features/reports/problemReports.ts';
import { scheduling } from '../features/scheduling/api.ts';
import { training } from '../features/training/api.ts';
import type { Platform } from './platform.ts';

/** Adds the routes of one family of REST calls. */
export type ApiFamily = (api: Hono, platform: Platform) => void;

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
  await next();
  if (!c.res.headers.has('Cache-Control')) c.header('Cache-Control', 'no-store');
};

export function createApi(platform: Platform) {
  const api = new Hono();
  // Uploads have limits of their own, by the kind of file.
  api.use('/api/*', except('/api/files/*', bodyLimit({ maxSize: 1024 * 1024 })));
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
