import { HTTPException } from 'hono/http-exception';
import { encodeQR } from 'qr';

import type { ApiFamily } from '../../core/api.ts';
import { bodyOf, signedIn } from '../../core/request.ts';

/** Scanners tell a code that signs in by its two parts from a link. */
const PREFIX = 'login.';

const LONGEST_TEXT = 2000;

export const qrCodes: ApiFamily = (api, platform) => {
  const { qrCodes, records, signIns } = platform;

  api.get('/api/users/me/qrcode', (c) => c.text(PREFIX + qrCodes.issue(signedIn(c, platform)._id)));

  api.post('/auth/local/qrcodelogin', async (c) => {
    const { qrl } = await bodyOf(c);
    const id = qrCodes.redeem(String(qrl).slice(PREFIX.length));
    const user = id && records.users.get(id);
    if (!user || user.inactiveSince) throw new HTTPException(403, { message: 'InvalidCode' });
    return c.json({ token: signIns.begin(user, c.req.header('User-Agent')) });
  });

  api.post('/api/qrcode', async (c) => {
    const { data } = await bodyOf(c);
    if (typeof data !== 'string' || !data || Buffer.byteLength(data) > LONGEST_TEXT) {
      throw new HTTPException(400, { message: 'InvalidText' });
    }
    // Drawn as lines, a code is sharp at every width that is asked for.
    return c.text(`data:image/svg+xml;base64,${Buffer.from(encodeQR(data, 'svg')).toString('base64')}`);
  });
};
