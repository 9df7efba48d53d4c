/*
 * Makes random tokens and prepares secrets for storage: a fast hash for tokens, slow salted scrypt
 * for passwords, which are checked by hashing again with the stored salt.
 */
import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const derive = promisify<string, string, number, object, Buffer>(scrypt);
/**
 * scrypt needs about 128 * N * r bytes, here 32 MiB, and maxmem must leave room above that.
 */
const COST = { N: 2 ** 15, r: 8, p: 1, maxmem: 2 ** 26 };

export const newToken = () => randomBytes(32).toString('base64url');

/** What is stored of a random token: enough to know it again, useless to whoever reads it. */
export const digest = (token: string | Buffer) => createHash('sha256').update(token).digest('base64url');

export async function hashPassword(password: string, salt = randomBytes(16).toString('base64url')) {
  return `${salt}.${(await derive(password, salt, 32, COST)).toString('base64url')}`;
}

export async function isPassword(password: string, stored: string) {
  const [salt] = stored.split('.');
  const hashed = await hashPassword(password, salt);
  // timingSafeEqual throws on unequal lengths, so they are compared first.
  return hashed.length === stored.length && timingSafeEqual(Buffer.from(hashed), Buffer.from(stored));
}
