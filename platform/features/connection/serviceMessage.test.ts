import { readdir } from 'node:fs/promises';
import { join } from 'node:path';

import { expect, test, vi } from 'vitest';

import { connectClient, request, signIn, startPlatform } from '../../testing.ts';

test('only administrators send a service message: to whoever is connected, or a mail each', async ({
  onTestFinished,
}) => {
  const platform = await startPlatform();
  onTestFinished(() => platform.close());
  const log = vi.spyOn(console, 'log').mockReturnValue();
  const guest = await connectClient(platform);
  async function send(name: string, message: string, via: string) {
    const [token, body] = [await signIn(platform, name), { type: 'service', message, via }];
    return (await request(platform, '/api/connection/serviceMessage', { token, body })).status;
  }

  expect(await send('expert', 'Forged', 'socket')).toBe(403);
  expect(await send('admin', ' ', 'socket')).toBe(400);
  expect(await send('lead', 'Down at noon', 'socket')).toBe(200);
  expect(await guest.next('connection:serviceMessage')).toEqual({ message: 'Down at noon' });

  expect(await send('admin', 'Down at noon', 'email')).toBe(200);
  const told = log.mock.calls.map(String).filter((line) => line.startsWith('Mail for'));
  expect(await readdir(join(platform.folder, 'mails'))).toHaveLength(told.length);
  expect(told.join()).toContain('technician@example.com');
  expect(told.join()).not.toContain('inactive@example.com');
});
