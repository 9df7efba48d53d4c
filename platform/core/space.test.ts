import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import Database from 'libsql';
import { afterEach, expect, test, vi } from 'vitest';

import { request, startPlatform, startSession, uploadFile } from '../testing.ts';
import { openRecords } from './records.ts';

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

test('on a full disk every way of reading finds what could not be written yet', async ({
  onTestFinished,
}) => {
  const folder = await mkdtemp(join(tmpdir(), 'records-'));
  const records = openRecords(folder);
  onTestFinished(() => {
    records.close();
    return rm(folder, { recursive: true });
  });
  vi.spyOn(console, 'error').mockReturnValue();
  type Note = { _id: string; about: { call: string }; text?: string };
  const notes = records.lastingTable<Note>('notes', 'about.call');
  const save = (_id: string, call: string, text?: string) => notes.save({ _id, about: { call }, text });
  for (const id of ['a', 'b', 'c']) save(id, 'first');
  save('d', 'second');

  const disk = fillDisk();
  save('a', 'first', 'changed');
  notes.remove('b');
  save('c', 'second');
  save('e', 'first');
  const read = () => ({
    all: notes.all().map(({ _id }) => _id),
    first: notes.where('about.call', 'first').map(({ _id, text = '' }) => _id + text),
    count: notes.count('about.call', 'second'),
    latest: notes.latest('about.call', 'first', 1).map(({ _id }) => _id),
    earlier: notes.latest('about.call', 'first', 1, 1).map(({ _id }) => _id),
    around: notes.around('about.call', 'first', 'e', 2).map(({ _id }) => _id),
    aroundGone: notes.around('about.call', 'first', 'b', 2).map(({ _id }) => _id),
  });
  const expected = {
    all: ['a', 'c', 'd', 'e'],
    first: ['achanged', 'e'],
    count: 2,
    latest: ['e'],
    earlier: ['a'],
    around: ['a', 'e'],
    aroundGone: ['a', 'e'],
  };
  expect(read()).toEqual(expected);
  disk.mockRestore();
  save('f', 'third');
  expect(read().first).toEqual(expected.first);
});
