import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import Database from 'libsql';
import { afterEach, expect, test, vi } from 'vitest';

import { request, restOf, signIn, startPlatform, uploadFile } from '../testing.ts';
import { openRecords } from './records.ts';

afterEach(() => {
  vi.restoreAllMocks();
});

/** Keeps the next database from growing, as a full disk does, until it takes the reserve. */
function watchDisk() {
  const { exec } = Database.prototype;
  const spy = vi.spyOn(Database.prototype, 'exec').mockImplementation(function (
    this: Database.Database,
    order,
  ) {
    if (order.startsWith('CREATE TABLE reserve')) exec.call(this, 'PRAGMA max_page_count = 1500');
    return exec.call(this, order);
  });
  return { fill: () => exec.call(spy.mock.contexts[0]!, 'PRAGMA max_page_count = 1') };
}

test('on a full disk records go into the reserve; afterwards they are refused, alone and together', async ({
  onTestFinished,
}) => {
  const folder = await mkdtemp(join(tmpdir(), 'records-'));
  const disk = watchDisk();
  const records = openRecords(folder);
  onTestFinished(() => {
    records.close();
    return rm(folder, { recursive: true });
  });
  const told = vi.spyOn(console, 'error').mockReturnValue();
  const notes = records.table<{ _id: string; text: string }>('notes');
  const save = (_id: string, megabytes: number) =>
    notes.save({ _id, text: 'x'.repeat(megabytes * 1024 * 1024) });

  disk.fill();
  save('first', 1);
  expect(told.mock.calls.flat()).toEqual([expect.stringContaining('reserve')]);
  save('second', 1);
  expect(() => save('third', 8)).toThrow('disk is full');
  const both = () => {
    save('fourth', 0);
    save('fifth', 8);
  };
  expect(() => records.together(both)).toThrow('disk is full');
  expect(notes.all().map(({ _id }) => _id)).toEqual(['first', 'second']);
});

test('what a full disk cannot keep is refused, and leaves nothing behind; known clients come in, and read their chats', async ({
  onTestFinished,
}) => {
  const platform = await startPlatform();
  onTestFinished(() => platform.close());
  const token = await signIn(platform, 'expert');
  const arrive = (Cookie = '') => request(platform, '/api/connection', { headers: { Cookie } });
  const cookie = (await arrive()).headers.get('Set-Cookie')!;
  const chats = await restOf(platform, token)('GET /api/chats');
  const read = async ({ _id }: { _id: string }) =>
    (await request(platform, `/api/chats/${_id}/messages`, { token })).status;
  vi.spyOn(console, 'error').mockReturnValue();
  const statements = Object.getPrototypeOf(new Database(':memory:').prepare('SELECT 1')) as { run(): void };
  const disk = vi.spyOn(statements, 'run').mockImplementation(() => {
    throw Object.assign(new Error('database or disk is full'), { code: 'SQLITE_FULL' });
  });
  const rename = async () => {
    const body = { name: 'Renamed', language: 'en' };
    return (await request(platform, '/api/users/me', { method: 'PUT', token, body })).status;
  };
  const files = () => readdir(join(platform.folder, 'files'));
  const before = await files();
  expect([await rename(), (await arrive(cookie)).status]).toEqual([507, 200]);
  expect(new Set(await Promise.all(chats.map(read)))).toEqual(new Set([200]));
  await uploadFile(platform, token, new File(['a'], 'a.pdf', { type: 'application/pdf' }));
  expect(await files()).toEqual(before);
  disk.mockRestore();
  expect(await rename()).toBe(200);
});
