/*
 * Checks the proof of a password against one worked example, then changes one piece at a time to
 * see it refused.
 */
import { expect, test } from 'vitest';

import { provesPassword, readCredentials } from './digest.ts';

const challenge = {
  realm: 'testrealm@host.com',
  nonce: 'dcd98b7102dd2f0e8b11d0f600bfb0c093',
};
const request = { method: 'GET', uri: '/dir/index.html' };
const authorization =
  'Digest algorithm=MD5, username="Mufasa", realm="testrealm@host.com", ' +
  'nonce="dcd98b7102dd2f0e8b11d0f600bfb0c093", uri="/dir/index.html", ' +
  'response="6629fae49393a05397450978507c4ef1", qop=auth, cnonce="0a4f113b", nc=00000001';

const proves = (text: string, password = 'Circle Of Life', asked = challenge) =>
  provesPassword(readCredentials(text), asked, request, password);

test('accepts the right password only, and only for the question that was asked', () => {
  expect(proves(authorization)).toBe(true);
  expect(proves(authorization, 'circle of life')).toBe(false);
  // `undefined` keeps the default password, so only the nonce differs.
  expect(proves(authorization, undefined, { ...challenge, nonce: 'new' })).toBe(false);
  expect(proves(authorization.replace('/dir/index.html', '/'))).toBe(false);
});

// The last text leaves a response of 29 characters but 30 bytes, which must be refused without an
// exception.
test.each(['', 'Digest', 'Basic dTpw', authorization.replace('6629', 'ü')])('refuses "%s"', (text) => {
  expect(proves(text)).toBe(false);
});

test('reads a long word without a pause for everybody else', () => {
  const start = process.cpuUsage();
  readCredentials(`Digest ${'a'.repeat(60_000)}`);
  // CPU time in microseconds, made milliseconds; unlike clock time it doesn't grow while other
  // processes run.
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(1000);
});
