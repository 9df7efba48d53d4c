import { getCookie } from 'hono/cookie';

import type { ApiFamily } from '../../core/api.ts';
import { bodyOf, SERVICE_COOKIE, signedIn } from '../../core/request.ts';

export const logging: ApiFamily = (api, platform) => {
  api.post('/api/logging/log', async (c) => {
    const guest = platform.services.find(getCookie(c, SERVICE_COOKIE) ?? '');
    const from = guest?.serviceId ?? signedIn(c, platform).email;
    const { logs } = await bodyOf(c);
    platform.clientLog.add({ from, logs });
    return c.json({});
  });
};
