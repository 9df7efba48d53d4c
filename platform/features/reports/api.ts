import { getCookie } from 'hono/cookie';

import type { ApiFamily } from '../../core/api.ts';
import { SERVICE_COOKIE, signedIn } from '../../core/request.ts';
import { createClientLog } from './clientLog.ts';

export const logging: ApiFamily = (route, platform) => {
  const clientLog = platform.service(createClientLog);

  route('POST /api/logging/log', async (c, sent) => {
    const guest = platform.serviceNumbers.find(getCookie(c, SERVICE_COOKIE) ?? '');
    const from = guest?.serviceId ?? signedIn(c, platform).email;
    const { logs } = await sent.body({ logs: [{}] });
    clientLog.add({ from, logs });
  });
};
