/*
 * Checks that a long title is cut for the head: each letter takes six characters when encoded, so
 * 15,000 would make 90,000.
 */
import { Hono } from 'hono';
import { expect, test } from 'vitest';

import { sendDocument } from './download.ts';

test('a document with an endless title has a head that browsers take', async () => {
  const app = new Hono().get('/', (c) => sendDocument(c, 'ا'.repeat(15_000), 'pdf', 'content'));
  const { headers } = await app.request('/');
  expect(headers.get('Content-Disposition')).toMatch(/^.{1,4000}\.pdf$/);
});
