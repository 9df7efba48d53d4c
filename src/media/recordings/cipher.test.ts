/*
 * Checks the cipher against Node's own crypto, so that a mistake made alike in encrypting and
 * decrypting still shows. What the cipher encrypts is opened by `openElsewhere`, and a fixed
 * ciphertext is opened by `decryptString`.
 */
import { createDecipheriv, createHash } from 'node:crypto';

import { expect, test } from 'vitest';

import { decryptPieces, decryptString, encryptPieces, encryptString } from './cipher.ts';
import { md5 } from './md5.ts';

const everyByte = (length: number) => Uint8Array.from({ length }, (_, place) => place % 256);
const hash = (...parts: Uint8Array[]) => createHash('md5').update(Buffer.concat(parts)).digest();

/** Reads the format without any of our code. */
function openElsewhere(ciphertext: string, passphrase: string): string {
  // Bytes 0 to 7 are the marker, 8 to 15 the salt, and the rest is the encrypted text.
  const stored = Buffer.from(ciphertext, 'base64');
  expect(stored.toString('latin1', 0, 8)).toBe('Salted__');
  const secret = Buffer.concat([Buffer.from(passphrase), stored.subarray(8, 16)]);
  const first = hash(secret);
  const second = hash(first, secret);
  // Three chained digests give 48 bytes: the first two are the 32-byte key, the third is the
  // initialization vector.
  const decipher = createDecipheriv('aes-256-cbc', Buffer.concat([first, second]), hash(second, secret));
  return Buffer.concat([decipher.update(stored.subarray(16)), decipher.final()]).toString();
}

// Padding adds at least 9 bytes, so 55 bytes still fit one 64-byte block and 56 need a second.
test.each([0, 55, 56, 64, 200])('the digest of %i bytes is MD5', (length) => {
  expect(Buffer.from(md5(everyByte(length)))).toEqual(hash(everyByte(length)));
});

test('a text that OpenSSL encrypted opens with its passphrase only', async () => {
  const ciphertext = 'U2FsdGVkX18rChJ8LaOS8eywuAehNai5k+hLKwyILqA=';
  expect(await decryptString(ciphertext, 'schlüssel')).toBe('Grüße');
  await expect(decryptString(ciphertext, 'another')).rejects.toThrow();
  await expect(decryptString(btoa('plain text of some length'), 'schlüssel')).rejects.toThrow('salted');
});

test('every text gets a salt of its own', async () => {
  const [one, other] = [await encryptString('Grüße', 'key'), await encryptString('Grüße', 'key')];
  expect(one).not.toBe(other);
  expect(openElsewhere(one, 'key')).toBe('Grüße');
});

test.each([
  [0, []],
  [50_000, [50_000]],
  [50_001, [50_000, 1]],
  [120_000, [50_000, 50_000, 20_000]],
])('a slice of %i bytes becomes pieces of %j and comes back whole', async (length, lengths) => {
  const bytes = everyByte(length);
  const pieces = await encryptPieces(new Blob([bytes]), 'key');
  // A byte from 128 on takes two bytes in UTF-8 but decodes to one character, so the text's length
  // is the piece's count of bytes.
  expect(pieces.map((piece) => openElsewhere(piece, 'key').length)).toEqual(lengths);
  const opened = await decryptPieces(pieces, 'key', 'video/webm');
  expect(Buffer.from(await opened.arrayBuffer()).equals(bytes)).toBe(true);
});
