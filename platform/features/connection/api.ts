import type { Context } from 'hono';
import { getCookie, setCookie } from 'hono/cookie';
import { HTTPException } from 'hono/http-exception';

import { version as serverVersion } from '../../../package.json';
import { Instead, type ApiFamily } from '../../core/api.ts';
import { createPace } from '../../core/limits/pace.ts';
import { NUMBER_LIFETIME } from '../../core/people/serviceNumbers.ts';
import { callerIn, isSecure, SERVICE_COOKIE } from '../../core/request.ts';

const OLDEST_CLIENT = '4.4.0';

/** Each new number is stored: an address gets a thousand at once, and then one a second. */
const NEW_NUMBERS = { share: 0.001, longest: 1_000_000 };

function isOlder(version: string, than: string) {
  return version.localeCompare(than, 'en', { numeric: true }) < 0;
}

export const connection: ApiFamily = (route, platform) => {
  const { serviceNumbers } = platform;
  const charge = createPace(NEW_NUMBERS);

  function newNumber(c: Context) {
    if (charge(callerIn(c, platform), 1) <= NEW_NUMBERS.longest) return serviceNumbers.create();
    throw new HTTPException(429, { message: 'TooManyRequests' });
  }

  route('GET /api/connection', (c, { query }) => {
    const version = query.version || serverVersion;
    if (isOlder(version, OLDEST_CLIENT)) return new Instead(c.text('UpdateRequired', 400));

    // By this cookie alone a guest's client gets the same number at each request.
    const identity = serviceNumbers.keep(getCookie(c, SERVICE_COOKIE) ?? '') ?? newNumber(c);
    setCookie(c, SERVICE_COOKIE, identity.serviceToken, {
      path: '/api',
      httpOnly: true,
      sameSite: 'Lax',
      secure: isSecure(c),
      maxAge: NUMBER_LIFETIME / 1000,
    });
    const versions = { client: { version }, server: { version: serverVersion } };
    return { ...identity, versions };
  });
};
