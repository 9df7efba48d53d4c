import { readdir } from 'node:fs/promises';
import { join } from 'node:path';

import Database from 'libsql';
import { afterEach, expect, test, vi } from 'vitest';

import { request, startPlatform, startSession, uploadFile } from '../testing.ts';

afterEach(() => {
  vi.restoreAllMocks();
});

/** Every write fails as it does without space. */
function fillDisk() {
  const statements = Object.getPrototypeOf(new Database(':memory:').prepare('SELECT 1')) as { run(): void };
  return vi.spyOn(statements, 'run').mockImplementation(() => {
    throw Object.assign(new Error('database or disk is full'), { code: 'SQLITE_FULL' });
  });
}

test('on a full disk calls go on and begin, changes are refused, and what happened is written later', async ({
  onTestFinished,
}) => {
  const platform = await startPlatform();
  onTestFinished(() => platform.close());
  const { customer, expert } = await startSession(platform);
  const rename = async () => {
    const body = { name: 'Renamed', language: 'en' };
    const { status, data } = await request(platform, '/api/users/me', {
      method: 'PUT',
      token: expert.token,
      body,
    });
    return [status, data];
  };

  const told = vi.spyOn(console, 'error').mockReturnValue();
  const disk = fillDisk();
  expect(await rename()).toEqual([507, { message: 'NoSpace' }]);
  const files = () => readdir(join(platform.folder, 'files'));
  const before = await files();
  await uploadFile(platform, expert.token, new File(['a'], 'a.pdf', { type: 'application/pdf' }));
  expect(await files()).toEqual(before);
  customer.socket.disconnect();
  const { callID, inviteID } = await startSession(platform);
  expect(told).toHaveBeenCalledTimes(1);

  disk.mockRestore();
  expect(await rename()).toEqual([200, {}]);
  await platform.restart();
  const path = `/api/callControl-scheduling/invitation/${callID}/${inviteID}`;
  expect((await request(platform, path)).status).toBe(200);
});
