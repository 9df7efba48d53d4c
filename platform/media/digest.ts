/*
 * Asks for a password by HTTP digest and checks the answer, without the password itself being
 * sent. The text of `formatChallenge` goes out, `readCredentials` takes the reply apart, and
 * `provesPassword` needs the same challenge again to check it.
 */
import { createHash, timingSafeEqual } from 'node:crypto';

interface Challenge {
  realm: string;
  nonce: string;
}

export function formatChallenge({ realm, nonce }: Challenge): string {
  return `Digest realm="${realm}", nonce="${nonce}", algorithm=MD5, qop="auth"`;
}

export function readCredentials(authorization: string): Record<string, string> {
  const credentials: Record<string, string> = {};
  if (!/^digest\s/i.test(authorization)) return credentials;
  // `\b` lets a name start only where a word does, so a long word without `=` is tried once, not
  // from each letter.
  for (const [, name = '', quoted, plain] of authorization
    .slice(7)
    .matchAll(/\b(\w+)=(?:"([^"]*)"|([^\s,"]+))/g)) {
    credentials[name.toLowerCase()] = quoted ?? plain ?? '';
  }
  return credentials;
}

export function provesPassword(
  credentials: Record<string, string>,
  { realm, nonce }: Challenge,
  request: { method: string; uri: string },
  password: string,
): boolean {
  if (credentials['nonce'] !== nonce || credentials['uri'] !== request.uri) return false;
  if (credentials['qop'] !== 'auth') return false;
  const secret = md5(`${credentials['username']}:${realm}:${password}`);
  const expected = md5(
    [
      secret,
      nonce,
      credentials['nc'],
      credentials['cnonce'],
      'auth',
      md5(`${request.method}:${request.uri}`),
    ].join(':'),
  );
  const given = credentials['response'] ?? '';
  // `timingSafeEqual` throws when lengths differ, so the byte lengths are compared first.
  return (
    Buffer.byteLength(given) === expected.length && timingSafeEqual(Buffer.from(given), Buffer.from(expected))
  );
}

function md5(text: string): string {
  return createHash('md5').update(text).digest('hex');
}
