import { beforeEach, expect, it, vi } from 'vitest';

import { hearServerTime, serverNow } from './serverClock.ts';

const HERE = Date.parse('2026-03-04T10:00:00Z');

beforeEach(() => {
  vi.spyOn(Date, 'now').mockReturnValue(HERE);
  hearServerTime(new Headers({ Date: new Date(HERE).toUTCString(), 'Cache-Control': 'no-store' }));
});

it.each([
  ['is an hour behind', '2026-03-04T11:00:00Z', 'no-store', 60],
  ['is a day ahead', '2026-03-03T10:00:00Z', 'private, no-store', -24 * 60],
  ['is right, on a slow line', '2026-03-04T09:59:30Z', 'no-store', 0],
  ['may be right, for the answer is an old one', '2026-03-01T10:00:00Z', 'max-age=3600', 0],
])('a device whose clock %s goes by that of the server', (_, date, cache, minutes) => {
  hearServerTime(new Headers({ Date: new Date(date).toUTCString(), 'Cache-Control': cache }));
  expect(serverNow() - HERE).toBe(minutes * 60_000);
});
