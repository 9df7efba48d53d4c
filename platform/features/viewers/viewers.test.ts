import { afterAll, beforeAll, expect, test } from 'vitest';

import {
  connectClient,
  request,
  signIn,
  startPlatform,
  startSession,
  uploadFile,
  type TestPlatform,
} from '../../testing.ts';

let platform: TestPlatform;
let session: Awaited<ReturnType<typeof startSession>>;
let token: string;
beforeAll(async () => {
  platform = await startPlatform();
  session = await startSession(platform);
  token = session.expert.token;
});
afterAll(() => platform.close());

const manual = () =>
  uploadFile(platform, token, new File(['%PDF-manual'], 'manual.pdf', { type: 'application/pdf' }));
const addressOf = (id: string) => `/api/files/sharedFileInCall/${session.callID}/${id}`;
const asGuest = (id: string, { serviceToken } = session.customer, headers = {}) =>
  request(platform, `${addressOf(id)}?service_token=${serviceToken}`, { headers });

test('a shared file is served to the members of its call, in parts too, and to nobody else', async () => {
  const id = await manual();
  const stranger = await signIn(platform, 'technician');
  const share = async (by: string) =>
    (await request(platform, addressOf(id), { token: by, body: {} })).status;
  expect(await share(stranger)).toBe(403);
  expect((await asGuest(id)).status).toBe(404);

  expect(await share(token)).toBeLessThan(300);
  expect(await asGuest(id, session.customer, { Range: 'bytes=5-' })).toMatchObject({
    status: 206,
    data: 'manual',
  });
  expect((await request(platform, addressOf(id), { headers: { Cookie: `token=${token}` } })).status).toBe(
    200,
  );
  const { status, headers } = await asGuest(id, session.expert);
  expect([status, headers.get('Content-Disposition')]).toEqual([200, "inline; filename*=UTF-8''manual.pdf"]);
  expect((await request(platform, addressOf(id))).status).toBe(401);
  expect((await request(platform, addressOf(id), { token: stranger })).status).toBe(403);
  expect((await asGuest(id, await connectClient(platform))).status).toBe(403);
});

test.each(['pdfviewer:syncMessage', 'videosession:syncMessage'] as const)(
  '%s reaches the others under the true name, and only a user’s INVITE shares its file',
  async (event) => {
    const { callID, customer, expert } = session;
    const data = { fileID: await manual() };
    customer.emit(event, { method: 'INVITE', callID, data });
    expect(await expert.next(event)).toMatchObject({ from: { id: customer.serviceId, name: 'Kim' } });
    expect((await asGuest(data.fileID)).status).toBe(404);

    const stranger = await connectClient(platform);
    stranger.emit(event, { method: 'BYE', callID });
    await stranger.register();
    expert.emit(event, { method: 'OTHER', callID });
    expert.emit(event, { method: 'INVITE', callID, data });
    expect(await customer.next(event)).toMatchObject({ method: 'INVITE', callID, data });
    expect((await asGuest(data.fileID)).status).toBe(200);
    expect(expert.heard.filter((heard) => heard.event === event)).toEqual([]);
  },
);

test("a chat's file is shared only by a member of that chat", async () => {
  const { callID, inviteID, customer } = session;
  const outsider = await connectClient(platform, { token: await signIn(platform, 'lead') });
  await request(platform, '/api/chats/demo-chat/actions/leavegroup', {
    token: outsider.token,
    method: 'POST',
    body: {},
  });
  await outsider.join(callID, inviteID);
  const share = (by: string) => request(platform, addressOf('demo-gauge'), { token: by, body: {} });
  outsider.emit('pdfviewer:syncMessage', { method: 'INVITE', callID, data: { fileID: 'demo-gauge' } });
  await customer.next('pdfviewer:syncMessage');
  expect([(await share(outsider.token)).status, (await asGuest('demo-gauge')).status]).toEqual([404, 404]);

  await share(token);
  expect((await asGuest('demo-gauge')).status).toBe(200);
});

test('who has left the call gets its files no more', async () => {
  const { callID, customer, expert } = session;
  const id = await manual();
  await request(platform, addressOf(id), { token, body: {} });
  customer.emit('callControl:callMessage', { callID, method: 'BYE', module: 'conference' });
  await expert.next('callControl:callMessage');
  expect((await asGuest(id)).status).toBe(403);
});
