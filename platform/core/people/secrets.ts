import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

import { createQueue } from '../limits/queue.ts';

const derive = promisify<string, string, number, object, Buffer>(scrypt);
const COST = { N: 2 ** 15, r: 8, p: 1, maxmem: 2 ** 26 };
const MOST_WAITING = 50;

const inTurn = createQueue(MOST_WAITING);

export const newToken = () => randomBytes(32).toString('base64url');

/** What is stored of a random token: the server recognises the token by it, but nobody can sign in with it. */
export const digest = (token: string | Buffer) => createHash('sha256').update(token).digest('base64url');

/**
 * Hashes one password at a time: that is slow on purpose, and needs one of the few threads that also read the pages.
 */
export async function hashPassword(
  password: string,
  salt = randomBytes(16).toString('base64url'),
  caller = '',
) {
  const key = await inTurn(caller, () => derive(password, salt, 32, COST));
  return `${salt}.${key.toString('base64url')}`;
}

/** Marks what is stored of a drawn password. */
const DRAWN = '~';

const quickly = (password: string, salt: string) => `${salt}.${digest(salt + password)}`;

/** Hashes a password that nobody chose. It has too many possibilities for anybody to try them, however quickly. */
export const hashDrawnPassword = (password: string) =>
  quickly(password, DRAWN + randomBytes(16).toString('base64url'));

export async function isPassword(password: string, stored: string, caller?: string) {
  const [salt = ''] = stored.split('.');
  // The slow hash is also made for a drawn password, or a quick refusal would tell that the account exists.
  const slowly = await hashPassword(password, salt, caller);
  const hashed = salt.startsWith(DRAWN) ? quickly(password, salt) : slowly;
  return hashed.length === stored.length && timingSafeEqual(Buffer.from(hashed), Buffer.from(stored));
}
