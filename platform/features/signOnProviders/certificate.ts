import { X509Certificate } from 'node:crypto';

const EXPIRED = -1;
const INVALID = -2;

/** Until when a certificate holds, in ms. Providers write it with and without its first and last line. */
export function endOfCertificate(text: string, now = Date.now()): number {
  const content = text.replaceAll(/-----[\w ]+-----|\s/g, '');
  try {
    const end = Date.parse(new X509Certificate(Buffer.from(content, 'base64')).validTo);
    return end > now ? end : EXPIRED;
  } catch {
    return INVALID;
  }
}
