import { HTTPException } from 'hono/http-exception';
import { encodeQR } from 'qr';

import type { ApiFamily } from '../../core/api.ts';
import { signedIn } from '../../core/request.ts';
import { createOneTimeCodes } from './oneTimeCodes.ts';

/** Scanners tell a code that signs in by its two parts from a link. */
const PREFIX = 'login.';

const LONGEST_TEXT = 1000;

const LIFETIME = 5 * 60 * 1000;

/** The codes that sign another device in. */
export const createQrCodes = () => createOneTimeCodes(LIFETIME);

export const qrCodes: ApiFamily = (route, platform) => {
  const { records, signIns } = platform;
  const qrCodes = platform.service(createQrCodes);

  route('GET /api/users/me/qrcode', (c) => PREFIX + qrCodes.issue(signedIn(c, platform)._id));

  route('POST /auth/local/qrcodelogin', async (c, sent) => {
    const { qrl } = await sent.body({ qrl: 'text' });
    const id = qrCodes.redeem(qrl?.slice(PREFIX.length) ?? '');
    const user = id && records.users.get(id);
    if (!user || user.inactiveSince) throw new HTTPException(403, { message: 'InvalidCode' });
    return { token: signIns.begin(user, c.req.header('User-Agent')) };
  });

  route(
    'POST /api/qrcode',
    async (_, sent) => {
      const { data } = await sent.body({ data: 'text', options: { width: 'number' } });
      if (!data || Buffer.byteLength(data) > LONGEST_TEXT) {
        throw new HTTPException(400, { message: 'InvalidText' });
      }
      // Drawn as lines, a code is sharp at every width that is asked for.
      return `data:image/svg+xml;base64,${Buffer.from(encodeQR(data, 'svg')).toString('base64')}`;
    },
    { work: 50 },
  );
};
