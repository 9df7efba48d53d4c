import sharp from 'sharp';
import { afterAll, beforeAll, expect, test } from 'vitest';

import {
  connectClient,
  request,
  signIn,
  startPlatform,
  startSession,
  type TestPlatform,
} from '../../testing.ts';

let platform: TestPlatform;
let session: Awaited<ReturnType<typeof startSession>>;
beforeAll(async () => {
  platform = await startPlatform();
  session = await startSession(platform);
});
afterAll(() => platform.close());

const picture = (format: 'jpeg' | 'png') =>
  sharp({ create: { width: 4, height: 4, channels: 3, background: 'red' } })
    .toFormat(format)
    .toBuffer();

async function upload(change: object = {}, { serviceId: id, socket } = session.customer) {
  const data = `data:image/jpeg;base64,${(await picture('jpeg')).toString('base64')}`;
  const body = { callID: session.callID, id, socketID: socket.id, data, ...change };
  const { status, data: answer } = await request(platform, '/api/snapshots', { body });
  return { status, ...(answer as { filename: string }) };
}

test.each(['jpeg', 'png'] as const)("a guest's %s is served under its call only", async (format) => {
  const content = await picture(format);
  const { filename } = await upload({ data: `data:image/${format};base64,${content.toString('base64')}` });
  const served = await fetch(`${platform.address}/api/snapshots/${session.callID}/${filename}`);
  expect(served.headers.get('Content-Type')).toBe(`image/${format}`);
  expect(Buffer.from(await served.arrayBuffer())).toEqual(content);
  expect((await request(platform, `/api/snapshots/another/${filename}`)).status).toBe(404);
});

test.each([
  [{ socketID: 'guessed' }, 403],
  [{ id: 'expert@example.com' }, 403],
  [{ callID: 'another' }, 403],
  [{ data: `data:image/svg+xml;base64,${btoa('<svg/>')}` }, 415],
  [{ data: `data:image/jpeg;base64,${btoa('<html>')}` }, 415],
])('an upload with %j is refused', async (change, status) => {
  expect((await upload(change)).status).toBe(status);
});

test('a picture that comes again after a lost answer is stored once, another one beside it', async () => {
  const png = { data: `data:image/png;base64,${(await picture('png')).toString('base64')}` };
  const { filename } = await upload();
  expect((await upload()).filename).toBe(filename);
  expect((await upload(png)).filename).not.toBe(filename);
});

test('somebody outside the call uploads nothing', async () => {
  expect((await upload({}, await connectClient(platform))).status).toBe(403);
});

test('only a picture that was uploaded into this call can be published', async () => {
  const { customer, callID } = session;
  const { filename } = await upload();
  for (const name of ['0123456789abcdef01234567.jpg', filename]) {
    customer.act(callID, 'publish_snapshot', { filename: name });
  }
  const files = () => customer.state()?.activeArea.participants.flatMap(({ live }) => live.files);
  await customer.until(() => files()?.length);
  expect(files()).toEqual([{ name: filename }]);
  // Of a shared screen that stands still, the next picture is the same. Its name is waited for.
  expect((await upload()).filename).not.toBe(filename);
});

test("a saved board is among its owner's files and, for a member, the call's", async () => {
  const data = `data:image/jpeg;base64,${(await picture('jpeg')).toString('base64')}`;
  const [member, stranger] = await Promise.all([signIn(platform, 'expert'), signIn(platform, 'technician')]);
  const save = (callID: string, token?: string) =>
    request(platform, '/api/snapshots/save', { token, body: { callID, id: 'expert@example.com', data } });

  const { filename } = (await save(session.callID, member)).data as { filename: string };
  const info = await request(platform, `/api/files/info/${filename.split('.')[0]}`, { token: member });
  expect(info.data).toMatchObject({ metadata: { callID: session.callID, owner: expect.any(String) } });

  const others = await Promise.all([
    save('', stranger),
    save(session.callID, stranger),
    save(session.callID),
    save(''),
  ]);
  expect(others.map(({ status }) => status)).toEqual([200, 403, 403, 403]);
});

test('a snapshot and a board that are saved after their member hung up belong to their call', async () => {
  const { expert, customer, callID } = await startSession(platform);
  const data = `data:image/jpeg;base64,${(await picture('jpeg')).toString('base64')}`;
  const token = await signIn(platform, 'expert');
  expert.act(callID, 'hang_up');
  await customer.until(() => customer.state()?.activeArea.participants.length === 1);
  const body = { callID, id: 'expert@example.com', data };
  for (const path of ['/api/snapshots', '/api/snapshots/save']) {
    const { filename } = (await request(platform, path, { token, body })).data as { filename: string };
    expect((await request(platform, `/api/snapshots/${callID}/${filename}`)).status).toBe(200);
  }
});

test('a picture that the end of its call has overtaken is taken yet', async () => {
  const { expert, customer, callID } = await startSession(platform);
  for (const member of [expert, customer]) member.act(callID, 'hang_up');
  const data = `data:image/jpeg;base64,${(await picture('jpeg')).toString('base64')}`;
  const body = { callID, id: 'expert@example.com', data };
  const token = await signIn(platform, 'expert');
  await expect
    .poll(async () => (await request(platform, '/api/snapshots', { token, body })).status)
    .toBe(200);
});
