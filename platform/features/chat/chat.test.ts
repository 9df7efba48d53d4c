/*
 * Exercises chat from the outside, over HTTP and socket events, against a platform that is started
 * anew for each test. The helper person signs somebody in, connects a client and returns shortcuts
 * for writing, reading and uploading, which the tests combine to play several people at once.
 * Refusals are checked by status code or by what was stored afterwards. Many numbers rest on the
 * data a platform starts with, so the order of writes and reads within a test matters.
 */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { CHAT_EVENTS, type ChatRecord, type MessageRecord } from '../../../src/protocol/chat.ts';
import {
  connectClient,
  request,
  restOf,
  signIn,
  startPlatform,
  startSession,
  type TestPlatform,
} from '../../testing.ts';

vi.setConfig({ testTimeout: 30_000 });

/**
 * Starts with five messages; its owner is the expert, and the technician and the lead are members.
 */
const GROUP = 'demo-chat';
/**
 * Joins the expert and the technician, and starts with 120 messages whose ids end in 0 to 119. The
 * lead is a stranger here.
 */
const DIRECT = 'demo-round';

let platform: TestPlatform;
// Nothing carries over between tests, which is what lets them expect exact message counts.
beforeEach(async () => {
  platform = await startPlatform();
});
afterEach(() => {
  return platform.close();
});

/**
 * Signs in under the given name and opens a socket with the same token, so REST calls and events
 * come from one user. The result spreads the client, so emit and next are available beside the
 * helpers.
 */
async function person(name: string) {
  const token = await signIn(platform, name);
  const client = await connectClient(platform, { token });
  const rest = restOf(platform, token);
  const say = (chat: string, body: object) =>
    client.emit('chat:message', { body: { chat: { _id: chat }, ...body } });
  return {
    ...client,
    token,
    rest,
    say,
    // Sends a message and waits for the server's receipt, whose id it returns. The text doubles as
    // uuid unless more brings another, so writing the same text twice counts as a repetition of
    // one message. Use say instead when no receipt is to be expected.
    async write(chat: string, textContent: string, more = {}) {
      say(chat, { uuid: textContent, textContent, ...more });
      return (await client.next('chat:message:server:received')).id;
    },
    // Gives just the status code, so that refusals can be compared like any other value.
    status: async (method: string, path: string, body?: unknown) =>
      (await request(platform, path, { token, method, body })).status,
    chat: async (id: string) => (await rest('GET /api/chats')).find(({ _id }) => _id === id)!,
    // Not a neutral read: fetching a page also marks the reader's messages as read, which several
    // tests depend on.
    page: (id: string, offset = 0) =>
      rest('GET /api/chats/:id/messages', { id, query: { limit: 50, offset } }),
    async upload(chat: string, ...files: File[]) {
      const body = new FormData();
      // A client that got no answer sends the same once more.
      const again = files.find((file) => file.name.startsWith('again'));
      if (again) body.append('uuid', again.name);
      for (const [place, file] of files.entries()) body.append(`file[${place}]`, file);
      // No Content-Type is set, because fetch has to add the multipart boundary itself.
      const headers = { Authorization: `Bearer ${token}` };
      return (
        await fetch(`${platform.address}/api/chats/${chat}/messages/attachment`, {
          method: 'POST',
          headers,
          body,
        })
      ).status;
    },
  };
}

const pdf = (content = '%PDF') => new File([content], 'plan.pdf', { type: 'application/pdf' });
/**
 * The general address of a message's first file, as opposed to the one below its chat and message.
 */
const fileOf = ({ attachments }: MessageRecord) => `/api/files/get/${String(attachments?.[0]?.file)}`;

test('a message is stored once, under its true author, and is read when all have read it', async () => {
  const [erik, tara, lea] = await Promise.all([person('expert'), person('technician'), person('lead')]);
  // A sender and a time that the server must replace with its own.
  const forged = { from: { _id: 'lead', name: 'Lea' }, dateTime: 1 };
  const id = await erik.write(GROUP, 'Hello', forged);
  // The same uuid gives back the first id instead of storing a second message.
  expect(await erik.write(GROUP, 'Hello')).toBe(id);

  const message = await tara.next('chat:message');
  expect(message).toMatchObject({ _id: id, from: { _id: 'expert' }, chat: { _id: GROUP, type: 'group' } });
  expect(Date.parse(String(message.dateTime))).toBeGreaterThan(1);
  expect(await tara.next('notification:new')).toMatchObject({ metadata: { msg: { _id: id } } });
  expect((await tara.chat(GROUP)).unreadMessages).toBe(1);

  // Tara has read the message but Lea has merely received it, so the state over all members is
  // received and not yet read. Lea's opening of the group then completes it.
  tara.emit('chat:message:user:state', { body: [id] });
  lea.emit('chat:message:user:received', { body: [id] });
  const globalState = async () => (await erik.next('chat:message:user:state')).metadata.globalState;
  expect(await globalState()).toEqual({ userReceived: true, userRead: false });
  await lea.page(GROUP);
  expect(await globalState()).toEqual({ userReceived: true, userRead: true });
  expect(await lea.rest('GET /api/users/me/notifications')).toMatchObject([{ is_read: true }]);

  await platform.restart();
  expect(await lea.chat(GROUP)).toMatchObject({ unreadMessages: 0, message: { _id: id } });
  // Five messages from the start plus one: the repetition added nothing, and the restart lost
  // nothing.
  expect((await lea.page(GROUP)).count).toBe(6);
});

test('after a long absence all is read by opening the chat, but not what comes later', async () => {
  const [erik, tara] = await Promise.all([person('expert'), person('technician')]);
  for (let line = 0; line < 350; line++) await tara.write(DIRECT, `Line ${line}`);
  // One page holds 50 messages, yet opening it has to mark all 350 new ones as read.
  await erik.page(DIRECT);
  await tara.write(DIRECT, 'Later');
  expect((await erik.chat(DIRECT)).unreadMessages).toBe(1);
  expect((await tara.page(DIRECT, 301)).docs[0]).toMatchObject({
    textContent: 'Line 0',
    metadata: { globalState: { userRead: true } },
  });
});

test('pages go back from the newest, or lie around a message', async () => {
  const erik = await person('expert');
  const ends = ({ docs }: { docs: MessageRecord[] }) => [docs[0]?._id, docs.at(-1)?._id].join();
  const query = { limit: 10, anchor: `${DIRECT}-30` };
  const around = await erik.rest('GET /api/chats/:id/messages', { id: DIRECT, query });
  // With 120 messages, offset 0 yields 70 to 119, and offset 100 leaves just the twenty oldest. A
  // page of ten around message 30 takes five before it, the message itself and four after it.
  expect([await erik.page(DIRECT), await erik.page(DIRECT, 100), around].map(ends)).toEqual([
    'demo-round-70,demo-round-119',
    'demo-round-0,demo-round-19',
    'demo-round-25,demo-round-34',
  ]);
});

test('two who ask at once get the same direct chat; strangers and teams without chat get none', async () => {
  const [erik, lea, tara] = await Promise.all([person('expert'), person('lead'), person('technician')]);
  const direct = (partner: string) => ({ type: 'direct', partner }) as const;
  // Both requests are under way together, each naming the other person as partner, so neither can
  // count on finding a finished chat.
  const [one, other] = await Promise.all([
    erik.rest('POST /api/chats', { body: direct('lead') }),
    lea.rest('POST /api/chats', { body: direct('expert') }),
  ]);
  expect(one._id).toBe(other._id);
  expect(await tara.status('POST', '/api/chats', direct('admin'))).toBe(403);

  const [partner] = (await lea.rest('GET /api/users/me/contacts/')).filter(
    ({ _id }) => _id === 'colleague-95',
  );
  // This colleague signs in with the part of the email address before the @.
  const token = await signIn(platform, partner!.email.split('@')[0]!);
  expect(await request(platform, '/api/chats', { token })).toMatchObject({
    status: 403,
    data: 'FEATURE_NOT_ENABLED',
  });
});

test('what no member could have written is not stored', async () => {
  const lea = await person('lead');
  const event = { type: 'event', metadata: { eventType: 'call_invite' } };
  // Lea is in the group but not in the direct chat, so both writing there and forwarding from
  // there must fail. The text of 1025 characters is one over the limit.
  const refused: [string, object][] = [
    [DIRECT, { textContent: "Somebody else's chat" }],
    [GROUP, { textContent: 'x'.repeat(1025) }],
    [GROUP, { textContent: ' ' }],
    [GROUP, { textContent: 'A picture', type: 'image', attachments: [{ file: 'demo-gauge' }] }],
    [GROUP, { ...event, textContent: 'general.label.error' }],
    [GROUP, { ...event, textContent: CHAT_EVENTS.left_chat, metadata: { eventType: 'left_chat' } }],
    [GROUP, { textContent: 'Stolen', isForwarded: true, metadata: { originalMessage: `${DIRECT}-1` } }],
  ];
  // Each attempt gets its own uuid, so none can be dropped merely as a repetition of another.
  for (const [place, [chat, body]] of refused.entries()) lea.say(chat, { ...body, uuid: `no ${place}` });
  // Exactly 1024 characters are still accepted. Waiting for this receipt also gives the attempts
  // sent before it their turn, so the count below is meaningful: five from the start plus this
  // one.
  const id = await lea.write(GROUP, 'x'.repeat(1024));
  const { docs, count } = await lea.page(GROUP);
  expect([count, docs.at(-1)?._id]).toEqual([6, id]);
});

test('who was removed from a group, or whose group was deleted, is told, and told again when they write', async () => {
  const [erik, tara, lea] = await Promise.all([person('expert'), person('technician'), person('lead')]);
  await lea.write(GROUP, 'Who is next?');
  const group = await erik.chat(GROUP);
  // Saving the group without a participant is how the owner removes that person.
  const participants = group.participants.filter(({ user }) => user?._id !== 'technician');
  await erik.rest('PUT /api/chats', { body: { ...group, participants } });
  expect(await lea.next('chat:updated')).toEqual({ chat: GROUP });
  expect(await tara.next('chat:closed')).toEqual({ chat: GROUP });
  // There is nothing left to answer.
  const { _id } = await tara.next('notification:new');
  expect((await tara.next('notification:removed')).ids).toContain(_id);
  expect(JSON.stringify(await tara.rest('GET /api/users/me/notifications'))).not.toContain(GROUP);
  // Tara's client may have missed the first notice, so a late message is answered with the same
  // one.
  tara.say(GROUP, { uuid: 'late', textContent: 'Still here?' });
  expect(await tara.next('chat:closed')).toEqual({ chat: GROUP });

  await erik.rest('DELETE /api/chats/:id', { id: GROUP });
  expect(await lea.next('chat:closed')).toEqual({ chat: GROUP });
});

test("whoever writes to a colleague learns at once what becomes of that one's account", async () => {
  const [erik, ada] = await Promise.all([person('expert'), person('admin')]);
  // The team is taken out because the list gives it as a plain id, while saving expects an object
  // with _id.
  const { team = '', ...tara } = (await ada.rest('GET /api/users')).find(({ _id }) => _id === 'technician')!;
  const save = (inactiveSince: string | null) =>
    ada.status('PUT', '/api/users/technician', { user: { ...tara, team: { _id: team }, inactiveSince } });
  const partner = async () => {
    // Updates about other chats may arrive as well, so they are skipped until the direct chat's
    // turn comes.
    while ((await erik.next('chat:updated')).chat !== DIRECT);
    const { participants } = await erik.chat(DIRECT);
    // Keeps three cases apart: false for an active account, true for a deactivated one and null
    // for a deleted one.
    return participants.map(({ user }) => user && user.inactive);
  };
  await save(new Date().toISOString());
  // Sorted, because the order of the participants is not what is being tested.
  expect((await partner()).toSorted()).toEqual([false, true]);
  await save(null);
  expect(await partner()).toEqual([false, false]);
  await ada.rest('DELETE /api/users/:id', { id: 'technician' });
  expect(await partner()).toContain(null);
});

test('the longest member looks after a group while its owner is deactivated, and takes nothing from them', async () => {
  const [tara, lea, ada] = await Promise.all([person('technician'), person('lead'), person('admin')]);
  const { team = '', ...erik } = (await ada.rest('GET /api/users')).find(({ _id }) => _id === 'expert')!;
  const setInactive = (inactiveSince: string | null) =>
    ada.status('PUT', '/api/users/expert', { user: { ...erik, team: { _id: team }, inactiveSince } });
  // Fetches the chat as that person sees it now and changes only the name, so a refusal can't stem
  // from outdated data.
  const rename = async (by: typeof tara, name: string) =>
    by.status('PUT', '/api/chats', { ...(await by.chat(GROUP)), name });

  await setInactive(new Date().toISOString());
  // The group's update shows that the deactivation has taken effect there; reading earlier could
  // still show the old owner.
  while ((await tara.next('chat:updated')).chat !== GROUP);
  expect((await lea.chat(GROUP)).owner?._id).toBe('technician');
  // What Tara sends back names her as owner, since that is how she sees the group. The check after
  // the reactivation shows that saving this did not make her the owner for good.
  expect([await rename(lea, 'Mine'), await rename(tara, 'Hall 2')]).toEqual([403, 200]);
  await setInactive(null);
  expect(await lea.chat(GROUP)).toMatchObject({ name: 'Hall 2', owner: { _id: 'expert' } });
  expect(await rename(tara, 'Mine')).toBe(403);
});

test("a group is its owner's to change; who leaves says so once, and gets nothing more", async () => {
  const [erik, tara] = await Promise.all([person('expert'), person('technician')]);
  const group = await erik.chat(GROUP);
  const put = (by: typeof erik, changes: Partial<ChatRecord>) =>
    by.status('PUT', '/api/chats', { ...group, ...changes });
  // The calls run one after the other. First a member who is not the owner may neither change nor
  // delete the group, and the owner may not leave it. Then come contents that are refused: a blank
  // name, an SVG labelled as PNG and a list lacking its first participant. The last call succeeds,
  // but only its name takes effect, as the type stays group.
  expect([
    await put(tara, { name: 'Mine' }),
    await tara.status('DELETE', `/api/chats/${GROUP}`),
    await erik.status('POST', `/api/chats/${GROUP}/actions/leavegroup`),
    await put(erik, { name: ' ' }),
    await put(erik, { icon: `data:image/png;base64,${btoa('<svg/>')}` }),
    await put(erik, { participants: group.participants.slice(1) }),
    await put(erik, { name: 'Hall 2', type: 'direct' }),
  ]).toEqual([403, 403, 403, 422, 422, 422, 200]);
  // Muting belongs to the membership, so Erik still sees the group as not muted.
  expect(await tara.rest('POST /api/chats/:id/actions/mute', { id: GROUP })).toMatchObject({ isMuted: true });
  expect(await erik.chat(GROUP)).toMatchObject({ name: 'Hall 2', type: 'group', isMuted: false });

  await tara.rest('POST /api/chats/:id/actions/leavegroup', { id: GROUP });
  const farewell = {
    type: 'event',
    textContent: CHAT_EVENTS.left_chat,
    metadata: { eventType: 'left_chat' },
  };
  for (const body of [{ textContent: 'Still here' }, farewell, farewell]) tara.say(GROUP, body);
  // Waiting for a receipt in another chat makes sure that the three messages before it have been
  // dealt with.
  await tara.write(DIRECT, 'Bye');
  // Five from the start plus a single farewell, however often it is sent.
  expect((await erik.page(GROUP)).count).toBe(6);
  await erik.write(GROUP, 'Among us');
  await erik.write(DIRECT, 'For Tara');
  // The message to the group was sent first, so getting this one next proves that the other never
  // reached her.
  expect((await tara.next('chat:message')).textContent).toBe('For Tara');

  // The owner's record still names her.
  expect(await put(erik, { name: 'Hall 3' })).toBe(200);
  expect(await tara.status('GET', `/api/chats/${GROUP}/messages`)).toBe(403);
  const joined = new Date().toISOString();
  // A participant's joined date decides: the old list with her old date did not bring her back,
  // but a date after her leaving does.
  await put(erik, { participants: group.participants.map((one) => ({ ...one, joined })) });
  expect(await tara.status('GET', `/api/chats/${GROUP}/messages`)).toBe(200);
});

test("a chat's picture and its thumbnail reach no stranger by any address, nor through a call", async () => {
  // The expert shares a call with somebody but has no part in the chat between Tara and Lea.
  const { callID, expert } = await startSession(platform);
  const [tara, lea] = await Promise.all([person('technician'), person('lead')]);
  const chat = await tara.rest('POST /api/chats', { body: { type: 'direct', partner: 'lead' } });
  const picture = await readFile('public/assets/icons/icon-192.png');
  await tara.upload(chat._id, new File([picture], 'seal.png', { type: 'image/png' }));
  const { _id, attachments } = await lea.next('chat:message');
  const status = async (path: string, method = 'GET') =>
    (await request(platform, `/api/${path}`, { token: expert.token, method })).status;

  for (const id of [attachments?.[0]?.file, attachments?.[0]?.thumbnail].map(String)) {
    expert.emit('pdfviewer:syncMessage', { method: 'INVITE', callID, data: { fileID: id } });
    await expert.register();
    // Lea's 200 shows that the file exists, so the codes after it are real refusals. The path
    // through the group gives 404 instead of 403, because the expert is a member there but the
    // message belongs to another chat.
    expect([
      await lea.status('GET', `/api/files/${id}`),
      await status(`files/${id}`),
      await status(`files/get/${id}`),
      await status(`files/info/${id}`),
      await status(`files/${id}`, 'DELETE'),
      await status(`chats/${chat._id}/messages/${_id}/attachment/${id}`),
      await status(`chats/${GROUP}/messages/${_id}/attachment/${id}`),
      await status(`files/sharedFileInCall/${callID}/${id}`, 'POST'),
      await status(`files/sharedFileInCall/${callID}/${id}`),
    ]).toEqual([200, 403, 403, 403, 403, 403, 404, 404, 404]);
  }
});

test('files go with their message, to members only, and stay for as long as a copy needs them', async () => {
  const [erik, tara, lea] = await Promise.all([person('expert'), person('technician'), person('lead')]);
  const stored = async () => (await readdir(join(platform.folder, 'files'))).length;
  const before = await stored();
  // One empty file makes the whole upload fail, including the good file beside it, and a
  // stranger's upload leaves nothing on disk either.
  expect([
    await erik.upload(DIRECT, pdf(), pdf('')),
    await lea.upload(DIRECT, pdf()),
    await stored(),
  ]).toEqual([400, 403, before]);

  // The name starts with "again", so upload sends it as uuid and the second attempt counts as a
  // repetition: 120 messages become 121, and one file is added.
  const twice = new File(['%PDF'], 'again.pdf', { type: 'application/pdf' });
  expect([await erik.upload(DIRECT, twice), await erik.upload(DIRECT, twice)]).toEqual([200, 200]);
  expect([(await erik.page(DIRECT)).count, await stored()]).toEqual([121, before + 1]);
  const message = await erik.next('chat:message');
  const path = `/api/chats/${DIRECT}/messages/${message._id}`;
  const attachment = `${path}/attachment/${String(message.attachments?.[0]?.file)}`;
  // Here the token travels as a cookie instead of a header. The range skips the first of four
  // bytes, so %PDF arrives as PDF with status 206.
  const headers = { Cookie: `token=${tara.token}`, Range: 'bytes=1-' };
  expect(message.type).toBe('document');
  expect(await request(platform, attachment, { headers })).toMatchObject({ status: 206, data: 'PDF' });
  expect([await lea.status('GET', attachment), await lea.status('GET', fileOf(message))]).toEqual([403, 403]);

  // Forwarding into the group gives Lea a copy she may read, and with it access to a file that was
  // refused to her just before.
  await tara.write(GROUP, 'copy', { isForwarded: true, metadata: { originalMessage: message._id } });
  expect([await tara.status('DELETE', path), await erik.status('DELETE', path)]).toEqual([403, 200]);
  expect(await tara.next('chat:message:deleted')).toEqual({ _id: message._id, chat: { _id: DIRECT } });
  expect(JSON.stringify(await tara.rest('GET /api/users/me/notifications'))).not.toContain(message._id);
  // The original message is gone, but the copy still refers to the file, which therefore stays.
  expect([await tara.status('GET', path), await lea.status('GET', fileOf(message))]).toEqual([404, 200]);
  expect(await erik.status('DELETE', `/api/chats/${DIRECT}/messages/${DIRECT}-1`)).toBe(403);

  await erik.rest('DELETE /api/chats/:id', { id: GROUP });
  // With the group its copy disappears too. Nothing needs the file any longer, so even its
  // uploader gets 404.
  expect(await erik.status('GET', fileOf(message))).toBe(404);
});
