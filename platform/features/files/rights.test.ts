import sharp from 'sharp';
import { afterAll, beforeAll, expect, test } from 'vitest';

import type { FileRecord } from '../../../src/protocol/files.ts';
import type { Records } from '../../core/records.ts';
import { PLUGINS } from '../../plugins.ts';
import { request, restOf, signIn, startPlatform, startSession, type TestPlatform } from '../../testing.ts';
import { openDetails } from '../scheduling/table.ts';
import { addDemoFile } from './fileStore.ts';

const NAMES = ['expert', 'technician', 'lead'] as const;
type Name = (typeof NAMES)[number];

let platform: TestPlatform;
const tokens = { expert: '', technician: '', lead: '' };

beforeAll(async () => {
  platform = await startPlatform();
  for (const name of NAMES) tokens[name] = await signIn(platform, name);
});
afterAll(() => platform.close());

const as = (name: Name) => restOf(platform, tokens[name]);
const statusOf = async (name: Name, method: string, path: string, body?: object) =>
  (await request(platform, `/api/files/${path}`, { token: tokens[name], method, body })).status;
const ids = (files: FileRecord[]) => files.map(({ _id }) => _id);

async function readersOf(id?: string | null) {
  const statuses = await Promise.all(NAMES.map((name) => statusOf(name, 'GET', `get/${id}`)));
  return NAMES.filter((_, place) => statuses[place] === 200);
}

async function send(name: Name, fields: Record<string, string> = {}) {
  const picture = await sharp({ create: { width: 9, height: 9, channels: 3, background: 'red' } })
    .png()
    .toBuffer();
  const body = new FormData();
  body.append('file', new File([new Uint8Array(picture)], 'seal.png', { type: 'image/png' }));
  for (const [field, value] of Object.entries(fields)) body.append(field, value);
  const headers = { Authorization: `Bearer ${tokens[name]}` };
  return fetch(`${platform.address}/api/files`, { method: 'POST', headers, body });
}

const upload = async (name: Name, fields?: Record<string, string>): Promise<FileRecord> =>
  (await send(name, fields)).json();

test("a file is its owner's until it is shared; each person is told once, and can give it back", async () => {
  const additionalMetadata = JSON.stringify({ sharedWith: ['lead'], callID: 'any', sendFile: true });
  const file = await upload('expert', { fileName: 'Größe.png', additionalMetadata });
  const { _id: id, metadata } = file;
  expect(file).toMatchObject({ filename: 'Größe.png' });
  expect(metadata).toEqual({ owner: 'expert', thumbnail: expect.any(String) });
  expect([await readersOf(id), await readersOf(metadata?.thumbnail)]).toEqual([['expert'], ['expert']]);

  const body = {
    ...file,
    filename: 'other.png',
    metadata: { owner: 'lead', sharedWith: ['technician', 'nobody'] },
  };
  expect([await statusOf('expert', 'PUT', id, body), await statusOf('expert', 'PUT', id, body)]).toEqual([
    200, 200,
  ]);
  expect(await statusOf('technician', 'PUT', id, body)).toBe(403);
  expect(await statusOf('technician', 'DELETE', metadata?.thumbnail ?? '')).toBe(403);
  expect(await readersOf(metadata?.thumbnail)).toEqual(['expert', 'technician']);
  expect((await as('technician')('GET /api/files/photos')).at(-1)).toEqual({
    ...file,
    metadata: { ...metadata, sharedWith: ['technician'] },
  });
  const told = await as('technician')('GET /api/users/me/notifications');
  expect(JSON.stringify(told).match(/Größe\.png/g)).toHaveLength(1);

  expect(await statusOf('lead', 'DELETE', `sharedFile/${id}`)).toBe(404);
  expect(await statusOf('technician', 'DELETE', `sharedFile/${id}`)).toBe(200);
  expect(await readersOf(id)).toEqual(['expert']);
});

test("people's lists hold no thumbnails, chat attachments or uploads of the editors, which everybody reads", async () => {
  const before = ids(await as('technician')('GET /api/files/photos'));
  const [plain, ofEditor] = [await upload('technician'), await upload('technician', { sendFile: 'true' })];
  expect(ids(await as('technician')('GET /api/files/photos'))).toEqual([...before, plain._id]);
  expect(await readersOf(ofEditor.metadata?.thumbnail)).toEqual(NAMES);

  const documents = await as('technician')('GET /api/files/documents');
  expect(documents.map(({ filename }) => filename)).toEqual([
    'hydraulic-plan.pdf',
    'spare-parts.csv',
    'maintenance-schedule.pdf',
  ]);
});

test("a call's pictures come with their thumbnails, for those who see the call", async () => {
  const { callID } = await startSession(platform);
  expect((await send('technician', { callID })).status).toBe(404);
  const { _id: id, metadata } = await upload('expert', { callID });

  expect(await as('expert')('GET /api/files/callphotos/:callID', { callID })).toMatchObject([
    { _id: id, filename: 'seal.png' },
    {
      _id: metadata?.thumbnail,
      filename: expect.stringContaining('thumb'),
      metadata: { baseFile: id, callID },
    },
  ]);
  expect(await statusOf('technician', 'GET', `callphotos/${callID}`)).toBe(404);
  expect(await statusOf('technician', 'DELETE', `referencedFile/${id}`)).toBe(404);

  const record = await as('expert')('GET /api/callControl/:callID', { callID });
  const teams = await as('lead')('GET /api/callControl/team');
  const body = { ...record, team: teams.map(({ _id }) => _id) };
  await request(platform, `/api/callControl/${callID}`, { token: tokens.expert, body });
  expect(await readersOf(id)).toContain('lead');

  expect(await statusOf('lead', 'DELETE', `referencedFile/${id}`)).toBe(200);
  expect(await as('expert')('GET /api/files/callphotos/:callID', { callID })).toEqual([]);
  expect(await readersOf(id)).toEqual(['expert']);
});

test("in an older data folder thumbnails stay out of the photos, and a planned call's picture is everybody's", async ({
  onTestFinished,
}) => {
  function olderFiles(records: Records) {
    const thumbnails = { photo: 'small photo', poster: 'small poster' };
    for (const [_id, thumbnail] of Object.entries(thumbnails)) {
      const file = { filename: 'any', contentType: 'image/webp', metadata: { owner: 'lead' } };
      addDemoFile(records, { ...file, _id, metadata: { ...file.metadata, thumbnail } }, 'large');
      addDemoFile(records, { ...file, _id: thumbnail }, 'small');
    }
    openDetails(records).save({ _id: 'call', html: '', location: '', picture: 'poster' });
  }
  const older = await startPlatform({}, [{ demo: { olderFiles } }, ...PLUGINS]);
  onTestFinished(older.close);

  const photos = ids(await restOf(older, await signIn(older, 'lead'))('GET /api/files/photos'));
  expect(photos.filter((id) => !id.startsWith('demo'))).toEqual(['photo']);
  const token = await signIn(older, 'technician');
  const statuses = ['poster', 'small poster', 'photo'].map(
    async (id) => (await request(older, `/api/files/info/${id}`, { token })).status,
  );
  expect(await Promise.all(statuses)).toEqual([200, 200, 403]);
});
