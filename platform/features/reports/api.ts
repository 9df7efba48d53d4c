import type { Context } from 'hono';
import { getCookie } from 'hono/cookie';

import type { ApiFamily } from '../../core/api.ts';
import { SERVICE_COOKIE, signedIn } from '../../core/request.ts';
import { createClientLog } from './clientLog.ts';

export const logging: ApiFamily = (route, platform) => {
  const clientLog = platform.service(createClientLog);

  function senderIn(c: Context): string {
    const guest = platform.serviceNumbers.find(getCookie(c, SERVICE_COOKIE) ?? '');
    return guest?.serviceId ?? signedIn(c, platform).email;
  }

  route('POST /api/logging/log', { who: senderIn, body: { logs: [{}] } }, (_, { user: from, body }) =>
    clientLog.add({ from, logs: body.logs }),
  );
};
