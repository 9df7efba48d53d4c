import { getCookie, setCookie } from 'hono/cookie';

import { version as serverVersion } from '../../../package.json';
import { Instead, type ApiFamily } from '../../core/api.ts';
import { SERVICE_COOKIE } from '../../core/request.ts';

const OLDEST_CLIENT = '4.4.0';

/** The longest that browsers keep a cookie. */
const COOKIE_LIFE = 400 * 24 * 60 * 60;

function isOlder(version: string, than: string) {
  return version.localeCompare(than, 'en', { numeric: true }) < 0;
}

export const connection: ApiFamily = (route, { serviceNumbers }) => {
  route('GET /api/connection', (c, { query }) => {
    const version = query.version || serverVersion;
    if (isOlder(version, OLDEST_CLIENT)) return new Instead(c.text('UpdateRequired', 400));

    // Nothing else names a guest's client, which must get the same number at each request.
    const identity = serviceNumbers.find(getCookie(c, SERVICE_COOKIE) ?? '') ?? serviceNumbers.create();
    setCookie(c, SERVICE_COOKIE, identity.serviceToken, {
      path: '/api',
      httpOnly: true,
      sameSite: 'Lax',
      secure: c.req.header('X-Forwarded-Proto') === 'https',
      maxAge: COOKIE_LIFE,
    });
    const versions = { client: { version }, server: { version: serverVersion } };
    return { ...identity, versions };
  });
};
