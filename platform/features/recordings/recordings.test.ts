/*
 * Drives the upload routes over HTTP against a started platform. The tests share that platform and
 * the technician's token, so they keep apart by using different recording ids. `send` posts one
 * request and gives its status, `startOf` reads how many chunks count, and `videosNamed` finds
 * what the uploads became.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import { fieldsOf } from '../../../src/shared/checks/fieldsOf.ts';
import { connectClient, request, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

const HEAD = Buffer.from('1a45dfa3801853806701ffffffffffffff1549a966872ad7b1830f4240', 'hex');
/**
 * The empty chunk in the middle must raise the count without adding bytes. Index 3 has no entry
 * here, so the closing request goes out without a body.
 */
const CHUNKS = [HEAD, Buffer.alloc(0), Buffer.alloc(2 * 1024 * 1024, 7)];

let platform: TestPlatform;
let token = '';
beforeAll(async () => {
  platform = await startPlatform();
  token = await signIn(platform, 'technician');
});
afterAll(() => platform.close());

/**
 * `headers` is spread last, so a test can replace a default. The upload belongs to whoever is
 * signed in: `x-owner-id` names the expert, yet the videos are expected to be the technician's.
 */
async function send(id: string, index: number, headers = {}, body = CHUNKS[index]) {
  const answer = await fetch(`${platform.address}/api/recording/`, {
    method: 'POST',
    body,
    headers: {
      Authorization: `Bearer ${token}`,
      'x-file-id': id,
      'x-file-name': `${id}.webm`,
      'x-call-id': 'demo-call-1',
      'x-start-chunk': String(index),
      'x-chunk-length': '3',
      'x-recording-length': '1500',
      'x-owner-id': 'expert',
      ...headers,
    },
  });
  return answer.status;
}

/** Sends a path that the client itself would never send. */
async function startOf(id: string, asker = token) {
  const path = `/api/recording/upload/start/${encodeURIComponent(id)}`;
  const { data } = await request(platform, path, { token: asker });
  return fieldsOf(data).chunks;
}

const videosNamed = async (name: string) =>
  (await restOf(platform, token)('GET /api/files/videos')).filter(({ filename }) => filename === name);

test('chunks count only in order, outlast a restart, and become one video of the call', async () => {
  // An id shaped like a path does no harm to the place of the chunks, since their file is named by
  // a digest.
  const id = '../../first';
  // Index 1 comes too early; 0 is taken and raises the count to 1, so a second 0 is late and 3 is
  // too far ahead.
  expect([await send(id, 1), await send(id, 0), await send(id, 0), await send(id, 3)]).toEqual([
    409, 200, 409, 409,
  ]);
  await platform.restart();
  // The expert gets 0 for the same id because the digest covers the user as well.
  expect([await startOf(id), await startOf(id, await signIn(platform, 'expert'))]).toEqual([1, 0]);

  // Connected before the closing post, whose handling sends the event awaited below.
  const client = await connectClient(platform, { token });
  // The second 3 repeats the closing, which has to succeed without making a twin of the video.
  for (const index of [1, 2, 3, 3]) expect(await send(id, index)).toBe(200);
  expect(await client.next('recording:file:processed')).toEqual({ file: `${id}.webm` });
  expect(await startOf(id)).toBe(3);

  const [video, ...twins] = await videosNamed(`${id}.webm`);
  expect(twins).toEqual([]);
  expect(video?.metadata).toEqual({ owner: 'technician', callID: 'demo-call-1' });
  const headers = { Authorization: `Bearer ${token}` };
  const stored = await fetch(`${platform.address}/api/files/get/${video?._id}`, { headers });
  const content = Buffer.from(await stored.arrayBuffer());
  expect(content.toString('hex', 0, 50)).toContain('4489884097700000000000');
  expect(content).toHaveLength(Buffer.concat(CHUNKS).length + 12);
});

test('the recording of a call that the user does not see is theirs alone', async () => {
  // The technician is neither a member of demo call 8 nor in a team it is shared with, so the
  // video is saved without a call id.
  for (const index of [0, 1, 2, 3]) await send('second', index, { 'x-call-id': 'demo-call-8' });
  expect((await videosNamed('second.webm'))[0]?.metadata).toEqual({ owner: 'technician' });
});

test('a recording whose video was deleted can be uploaded again', async () => {
  const upload = async () => {
    for (const index of [0, 1, 2, 3]) expect(await send('again', index)).toBe(200);
    return videosNamed('again.webm');
  };
  const [video] = await upload();
  const headers = { Authorization: `Bearer ${token}` };
  await fetch(`${platform.address}/api/files/${video?._id}`, { method: 'DELETE', headers });
  // With the video gone, the finished upload no longer counts and the index starts at 0 again.
  expect(await startOf('again')).toBe(0);
  expect(await upload()).toHaveLength(1);
});

test('refuses a stranger, odd headers, a recording of nothing and a chunk above 16 MB', async () => {
  expect((await request(platform, '/api/recording/upload/start/third')).status).toBe(401);
  expect(await send('third', 0, { 'x-start-chunk': 'first' })).toBe(400);
  // Index 0 is not below a count of 0, so this is a closing request for an upload without bytes.
  expect(await send('third', 0, { 'x-chunk-length': '0' })).toBe(400);
  // The refusal may close the line while the body still travels.
  expect(await send('third', 0, {}, Buffer.alloc(16 * 1024 * 1024 + 1)).catch(() => 413)).toBe(413);
  expect(await startOf('third')).toBe(0);
});
