import { HTTPException } from 'hono/http-exception';
import { encodeQR } from 'qr';

import type { ApiFamily } from '../../core/api.ts';
import { refuse, signedIn } from '../../core/request.ts';
import { createOneTimeCodes } from './oneTimeCodes.ts';

/** Scanners tell a code that signs in by its two parts from a link. */
const PREFIX = 'login.';

const LONGEST_TEXT = 1000;

const LIFETIME = 5 * 60 * 1000;

/** The codes that sign another device in. */
export function createQrCodes() {
  const codes = createOneTimeCodes(LIFETIME);
  return {
    ...codes,
    issue: (user: string, time?: number) => PREFIX + codes.issue(user, time),
    redeem: (text: string) => codes.redeem(text.slice(PREFIX.length)),
  };
}

/** A text as a data address. Drawn as lines, a code is sharp at every width that is asked for. */
export const pictureOf = (text: string) =>
  `data:image/svg+xml;base64,${Buffer.from(encodeQR(text, 'svg')).toString('base64')}`;

export const qrCodes: ApiFamily = (route, platform) => {
  const { records, signIns } = platform;
  const qrCodes = platform.service(createQrCodes);

  route('GET /api/users/me/qrcode', (c) => qrCodes.issue(signedIn(c, platform)._id));

  route('POST /auth/local/qrcodelogin', { body: { qrl: 'text' } }, (c, { body: { qrl } }) => {
    const id = qrCodes.redeem(qrl ?? '');
    const user = id && records.users.get(id);
    if (!user || user.inactiveSince) throw new HTTPException(403, { message: 'InvalidCode' });
    return { token: signIns.begin(user, c.req.header('User-Agent')) };
  });

  route(
    'POST /api/qrcode',
    { body: { data: 'text', options: { width: 'number' } }, work: 50 },
    (_, { body: { data } }) => {
      if (!data || Buffer.byteLength(data) > LONGEST_TEXT) {
        refuse('InvalidText');
      }
      return pictureOf(data);
    },
  );
};
