import { readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

import sharp from 'sharp';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import type { FileRecord } from '../../../src/protocol/files.ts';
import { openRecords } from '../../core/records.ts';
import { signIn, startPlatform, type TestPlatform } from '../../testing.ts';
import { openChatTables } from '../chat/table.ts';

let platform: TestPlatform;
let expert: string;
let technician: string;

beforeAll(async () => {
  platform = await startPlatform();
  expert = await signIn(platform, 'expert');
  technician = await signIn(platform, 'technician');
});
afterAll(() => platform.close());

const bearer = (token: string) => ({ Authorization: `Bearer ${token}` });

function upload(content: BlobPart, name: string, type: string, fields: Record<string, string> = {}) {
  const form = new FormData();
  form.append('file', new Blob([content], { type }), name);
  for (const [field, value] of Object.entries(fields)) form.append(field, value);
  return fetch(`${platform.address}/api/files/`, { method: 'POST', headers: bearer(expert), body: form });
}

const open = (id: string, headers: Record<string, string> = { Cookie: `token=${expert}` }) =>
  fetch(`${platform.address}/api/files/get/${id}`, { headers });

test('a drawing that calls itself a photo is never drawn', async () => {
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  const { _id, metadata }: FileRecord = await (await upload(drawing, 'photo.png', 'image/png')).json();
  expect(metadata).toEqual({ owner: 'expert' });
  await fetch(`${platform.address}/api/files/${_id}`, { method: 'DELETE', headers: bearer(expert) });
});

test('a start clears what a kill left of uploads, and nothing else', async () => {
  const idOf = async (name: string) => String((await (await upload(name, name, 'text/plain')).json())._id);
  const [kept, unsent] = [await idOf('kept.txt'), await idOf('unsent.txt')];
  const records = openRecords(platform.folder);
  openChatTables(records).uploads.save({ _id: unsent });
  records.close();
  const folder = join(platform.folder, 'files');
  await writeFile(join(folder, '0123456789abcdef01234567'), 'half a video');
  const before = await readdir(folder);
  await platform.restart();
  const gone = ['0123456789abcdef01234567', unsent];
  await vi.waitFor(async () =>
    expect(await readdir(folder)).toEqual(before.filter((name) => !gone.includes(name))),
  );
  expect([(await open(kept)).status, (await open(unsent)).status]).toEqual([200, 404]);
  await fetch(`${platform.address}/api/files/${kept}`, { method: 'DELETE', headers: bearer(expert) });
});

test('a picture comes back as it was, with a thumbnail, and goes with it', async () => {
  const picture = await sharp({ create: { width: 900, height: 600, channels: 3, background: 'red' } })
    .jpeg()
    .toBuffer();
  const fields = { sendFile: 'true', additionalMetadata: '{"productId":null,"owner":"somebody"}' };
  const answer = await upload(new Uint8Array(picture), 'Kühlung "2".jpg', 'image/jpeg', fields);
  const { _id, filename, metadata }: FileRecord = await answer.json();
  expect(_id).toHaveLength(24);
  expect(filename).toBe('Kühlung "2".jpg');
  expect(metadata).toMatchObject({ productId: null, owner: 'expert' });

  expect(Buffer.from(await (await open(_id)).arrayBuffer())).toEqual(picture);
  const thumbnail = await open(metadata!.thumbnail!, bearer(technician));
  expect(await sharp(await thumbnail.arrayBuffer()).metadata()).toMatchObject({ width: 480, height: 320 });

  const remove = (token: string) =>
    fetch(`${platform.address}/api/files/${_id}`, { method: 'DELETE', headers: bearer(token) });
  expect((await remove(technician)).status).toBe(403);
  expect((await remove(expert)).status).toBe(200);
  expect((await open(metadata!.thumbnail!)).status).toBe(404);
  const stored = await readdir(join(platform.folder, 'files'));
  expect(stored.filter((name) => !name.startsWith('demo-'))).toEqual([]);
});

test('a large file arrives whole, whatever stands in it, and leaves in parts', async () => {
  const text = `--\r\n\r\n--${'0123456789\r\n--'.repeat(200_000)}`;
  const { _id }: FileRecord = await (await upload(text, 'film.mp4', 'video/mp4')).json();
  expect(await (await open(_id)).text()).toBe(text);

  const cases: [string, number, string | null, string][] = [
    ['bytes=8-17', 206, `bytes 8-17/${text.length}`, '0123456789'],
    ['bytes=-4', 206, `bytes ${text.length - 4}-${text.length - 1}/${text.length}`, '\r\n--'],
    [`bytes=${text.length - 2}-`, 206, `bytes ${text.length - 2}-${text.length - 1}/${text.length}`, '--'],
    [`bytes=${text.length}-`, 416, `bytes */${text.length}`, ''],
  ];
  for (const [range, status, contentRange, content] of cases) {
    const part = await open(_id, { ...bearer(expert), Range: range });
    expect([part.status, part.headers.get('Content-Range'), await part.text()], range).toEqual([
      status,
      contentRange,
      content,
    ]);
  }
});

test('a model that the browser has no type for is known by its name', async () => {
  expect((await upload('x', 'Pump.STEP', '')).status).toBe(200);
});

test('files are for those who are signed in, and run no script', async () => {
  const { _id }: FileRecord = await (
    await upload('<script>alert(1)</script>', 'a.svg', 'image/svg+xml')
  ).json();
  expect((await open(_id, {})).status).toBe(401);
  const { headers } = await open(_id);
  expect(headers.get('X-Content-Type-Options')).toBe('nosniff');
  expect(headers.get('Content-Security-Policy')).toMatch(/default-src 'none'.*sandbox$/);
  expect(headers.get('Cache-Control')).toBe('private, no-cache');
});

test.each([
  [
    'too large for its kind',
    'x'.repeat(21 * 1024 * 1024),
    'a.png',
    'image/png',
    {},
    413,
    'FILE_SIZE_EXCEEDED',
  ],
  ['empty', '', 'a.png', 'image/png', {}, 400, 'FILE_SIZE_EXCEEDED'],
  ['a page', 'x', 'a.html', 'text/html', {}, 415, 'INVALID_FILE_TYPE'],
  ['of no known type', 'x', 'a.exe', '', {}, 415, 'INVALID_FILE_TYPE'],
  ['infected', 'x', 'infected.png', 'image/png', {}, 422, 'FILE_IS_INFECTED'],
  [
    'with odd metadata',
    'x',
    'a.png',
    'image/png',
    { additionalMetadata: '{' },
    400,
    '{"message":"InvalidMetadata"}',
  ],
])(
  'refuses a file that is %s, and keeps nothing of it',
  async (_, content, name, type, fields, ...refusal) => {
    const before = await readdir(join(platform.folder, 'files'));
    const answer = await upload(content, name, type, fields);
    expect([answer.status, await answer.text()]).toEqual(refusal);
    expect(await readdir(join(platform.folder, 'files'))).toEqual(before);
  },
);

test('nobody can name a file of somebody else as the thumbnail that goes with their own', async () => {
  const { _id: other }: FileRecord = await (await upload('x', 'a.mp4', 'video/mp4')).json();
  const fields = { additionalMetadata: JSON.stringify({ thumbnail: other }) };
  const { _id }: FileRecord = await (await upload('x', 'b.mp4', 'video/mp4', fields)).json();
  await fetch(`${platform.address}/api/files/${_id}`, { method: 'DELETE', headers: bearer(expert) });
  expect((await open(other)).status).toBe(200);
});
