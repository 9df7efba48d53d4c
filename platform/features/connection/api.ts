import { getCookie, setCookie } from 'hono/cookie';

import { version as serverVersion } from '../../../package.json';
import type { ServiceInformationAnswer } from '../../../src/protocol/connection.ts';
import type { ApiFamily } from '../../core/api.ts';
import { SERVICE_COOKIE } from '../../core/request.ts';

const OLDEST_CLIENT = '4.4.0';

/** The longest that browsers keep a cookie. */
const COOKIE_LIFE = 400 * 24 * 60 * 60;

function isOlder(version: string, than: string) {
  return version.localeCompare(than, 'en', { numeric: true }) < 0;
}

export const connection: ApiFamily = (api, { services }) => {
  api.get('/api/connection', (c) => {
    const version = c.req.query('version') || serverVersion;
    if (isOlder(version, OLDEST_CLIENT)) return c.text('UpdateRequired', 400);

    // Nothing else names a guest's client, which must get the same number at each request.
    const identity = services.find(getCookie(c, SERVICE_COOKIE) ?? '') ?? services.create();
    setCookie(c, SERVICE_COOKIE, identity.serviceToken, {
      path: '/api',
      httpOnly: true,
      sameSite: 'Lax',
      secure: c.req.header('X-Forwarded-Proto') === 'https',
      maxAge: COOKIE_LIFE,
    });
    const versions = { client: { version }, server: { version: serverVersion } };
    return c.json<ServiceInformationAnswer>({ ...identity, versions });
  });
};
