import { expect, test, vi } from 'vitest';

import { createCall, search, type Transport } from './rest.ts';

type Options = { timeout: number };

const transport = vi.fn<Transport<Options>>(async () => 'answer');
const call = createCall(transport);

test.each([
  ['/api/announcements/', () => call('GET /api/announcements/')],
  ['/api/announcements/a%2Fb%3F%3Aid', () => call('GET /api/announcements/:id', { id: 'a/b?:id' })],
  ['/api/features/enabled/', () => call('GET /api/features/enabled/:team', { team: '' })],
  [
    '/api/features/enabled/chat/7',
    () => call('GET /api/features/enabled/:feature/:team', { team: '7', feature: 'chat' }),
  ],
  ['/api/connection?version=5%2B1%26', () => call('GET /api/connection', { query: { version: '5+1&' } })],
])('asks for %s', async (path, ask) => {
  expect(await ask()).toBe('answer');
  expect(transport.mock.lastCall?.[0]).toEqual({ method: 'GET', path });
});

test('asks for nothing beside the place of an id', async () => {
  transport.mockClear();
  await expect(call('GET /api/announcements/:id', { id: '..' })).rejects.toThrow('hold');
  expect(transport).not.toHaveBeenCalled();
});

test('hands the body and the options on, and leaves out a query without values', async () => {
  const callData = { tags: [], title: '', description: '', invitations: [] };
  const body = { participants: [], obj: true as const, callData };
  await call('POST /api/v1/calls', { body, query: { userId: undefined }, timeout: 5 });
  expect(transport).toHaveBeenLastCalledWith(
    { method: 'POST', path: '/api/v1/calls', body },
    expect.objectContaining({ timeout: 5 }),
  );
});

test.each([
  [{ teams: [['a', 'b'], ['c']] }, '?teams[]=["a","b"]&teams[]=["c"]'],
  [{ teams: ['a'], tree: true }, '?teams[]=a&tree=true'],
  [{ teams: [], startDate: new Date(0) }, '?startDate=1970-01-01T00:00:00.000Z'],
])('the query %j goes out as %s', (query, text) => {
  expect(decodeURIComponent(search(query))).toBe(text);
});
