import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import type { UserForm } from '../../../src/protocol/administration.ts';
import type { NotificationRecord } from '../../../src/protocol/notifications.ts';
import type { ScheduledCall, ScheduledCallRequest } from '../../../src/protocol/sessions.ts';
import { openRecords } from '../../core/records.ts';
import { HOUR, MINUTE } from '../../core/time.ts';
import {
  connectClient,
  newUser,
  request,
  restOf,
  signIn,
  startPlatform,
  type TestClient,
  type TestPlatform,
} from '../../testing.ts';
import { openCalls } from '../calls/table.ts';

vi.setConfig({ testTimeout: 30_000 });

const PATH = '/api/callControl-scheduling';

let platform: TestPlatform;
let expert: string;
beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  platform = await startPlatform();
  expert = await signIn(platform, 'expert');
});
afterEach(() => platform.close());

const at = (startsIn: number) => {
  const startDate = Date.now() + startsIn;
  return { startDate, targetEndDate: startDate + HOUR, unlockDate: new Date(startDate).toISOString() };
};

const save = (changes: Partial<ScheduledCallRequest> | object = {}, callID = '', token = expert) =>
  request(platform, `${PATH}/${callID}`, {
    token,
    body: {
      title: 'Pump',
      invitations: [{ user: 'technician' }, { email: 'jane@example.org' }],
      ...at(-MINUTE),
      ...changes,
    },
  });
const plan = async (changes?: Partial<ScheduledCallRequest>) => (await save(changes)).data as ScheduledCall;
const linkOf = ({ invitations }: ScheduledCall, who: string) =>
  invitations.find(({ user, email }) => who === (user?._id ?? email))!.inviteID!;
const view = (call: ScheduledCall, inviteID: string, token = '') =>
  request(platform, `${PATH}/invitation/${call.callID}/${inviteID}`, { token });
const client = async (name?: string) =>
  connectClient(platform, { token: name && (await signIn(platform, name)) });

async function mailTexts() {
  const folder = join(platform.folder, 'mails');
  const names = await readdir(folder).catch(() => []);
  return Promise.all(names.map((name) => readFile(join(folder, name), 'utf8')));
}
const mails = async () => (await mailTexts()).map((text) => text.split('\n', 2).join(' ')).toSorted();

async function isLetIn(who: TestClient, call: ScheduledCall, inviteID = call.defaultInvitationID) {
  who.act(call.callID, 'join_request', { inviteID });
  const { name, params } = await who.next('conference:action-response');
  return name === 'join_response' && params.isAllowedToJoin;
}

test('everybody is invited once and by a link of their own, which only the owner learns', async () => {
  const invitations = ['Technician@example.com', 'jane@example.org', 'JANE@example.org'].map((email) => ({
    email,
  }));
  const call = await plan({ invitations: [{ user: 'technician' }, ...invitations] });
  expect(call.invitations.map(({ user, email }) => user?._id ?? email?.toLowerCase())).toEqual([
    'expert',
    'technician',
    'jane@example.org',
  ]);
  expect(await mails()).toHaveLength(2);

  const jane = call.invitations[2]!;
  expect((await view(call, jane.inviteID!)).data).toMatchObject({ invitations: [jane] });
  const list = (await request(platform, PATH, { token: await signIn(platform, 'technician') }))
    .data as ScheduledCall[];
  const seen = list.find(({ callID }) => callID === call.callID)!;
  expect(seen.invitations.map(({ inviteID }) => inviteID)).toEqual([
    undefined,
    linkOf(call, 'technician'),
    undefined,
  ]);
});

test.each([
  ['Asia/Tokyo', /^Start: \w+, \d+ \w+ \d{4},? .*\d\d:\d\d GMT\+9$/m],
  ['Nowhere', /^Start: .*\d\d:\d\d \S+$/m],
])('mails give the time of the organizer in %s', async (timeZone, line) => {
  await plan({ timeZone });
  const folder = join(platform.folder, 'mails');
  const [name = ''] = await readdir(folder);
  expect(await readFile(join(folder, name), 'utf8')).toMatch(line);
});

test.each<object>([
  { title: ' ' },
  { startDate: null },
  { unlockDate: 'soon' },
  { targetEndDate: Date.now() + 25 * HOUR },
  { ...at(0), targetEndDate: Date.now() + MINUTE },
  { invitations: [{ email: 'jane@' }] },
  { invitations: [{ user: 'nobody' }] },
  { invitations: Array.from({ length: 201 }, (_, place) => ({ email: `${place}@example.org` })) },
  { joinPreviewImage: { _id: 'demo-press' } },
])('a call that is not sound is refused, and nobody hears of it (%#)', async (changes) => {
  expect((await save(changes)).status).toBe(400);
  expect(await mails()).toEqual([]);
});

test('what is saved counts as done when the mail about it cannot be written', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  await writeFile(join(platform.folder, 'mails'), 'no folder');
  const token = await signIn(platform, 'admin');
  const added = await request(platform, '/api/users/', { token, body: newUser() });
  expect([(await save()).status, added.status]).toEqual([200, 200]);
  expect(log).toHaveBeenCalledTimes(3);
});

test('a change keeps the links of who stays, and only the owner changes or cancels', async () => {
  const call = await plan(at(HOUR));
  const technician = await signIn(platform, 'technician');
  const cancel = (token: string) => request(platform, `${PATH}/${call.callID}`, { token, method: 'DELETE' });
  expect([(await save({}, call.callID, technician)).status, (await cancel(technician)).status]).toEqual([
    403, 403,
  ]);

  const [own, common] = [linkOf(call, 'technician'), call.defaultInvitationID];
  const statusOf = async (link: string) => (await view(call, link)).status;
  await save(at(HOUR), call.callID);
  expect([await statusOf(own), await statusOf(common)]).toEqual([200, 200]);
  const invitations = [{ user: 'expert' }, { user: 'technician' }];
  const { data } = await save({ ...at(HOUR), invitations }, call.callID);
  expect([await statusOf(own), await statusOf(common)]).toEqual([200, 404]);
  expect(await statusOf((data as ScheduledCall).defaultInvitationID)).toBe(200);
  expect(await statusOf(linkOf(call, 'jane@example.org'))).toBe(404);
  await cancel(expert);
  expect((await view(call, linkOf(call, 'technician'))).status).toBe(404);
  expect(await mails()).toEqual([
    'To: jane@example.org Subject: Cancelled: Pump',
    'To: jane@example.org Subject: Changed: Pump',
    'To: jane@example.org Subject: Invitation: Pump',
    'To: technician@example.com Subject: Cancelled: Pump',
    'To: technician@example.com Subject: Changed: Pump',
    'To: technician@example.com Subject: Changed: Pump',
    'To: technician@example.com Subject: Invitation: Pump',
  ]);
});

test('only the owner looks in early; the call outlasts that, and cannot be changed meanwhile', async () => {
  const call = await plan(at(HOUR));
  const [owner, technician] = [await client('expert'), await client('technician')];
  expect(await isLetIn(technician, call)).toBe(false);
  await owner.join(call.callID, call.defaultInvitationID);
  expect((await save({}, call.callID)).status).toBe(409);

  technician.emit('scheduling:request-status', { callID: call.callID, inviteID: linkOf(call, 'technician') });
  await technician.next('scheduling:activate-call');
  owner.act(call.callID, 'hang_up');
  await technician.next('scheduling:call-ended');
  expect((await view(call, call.defaultInvitationID)).data).toMatchObject({
    isActive: false,
    joinInformation: { hasEnded: false },
  });
  await save({}, call.callID);
  expect(await isLetIn(technician, call, linkOf(call, 'technician'))).toBe(true);
});

test('who comes early is refused by nobody: the organizer inside is asked, and the door opens in time', async () => {
  const call = await plan(at(HOUR));
  const { callID, defaultInvitationID: inviteID } = call;
  const [owner, ...guests] = await Promise.all([client('expert'), client(), client(), client('technician')]);
  const mayAsk = async () =>
    ((await view(call, inviteID)).data as ScheduledCall).joinInformation?.canAnswerJoinRequests;
  expect(await isLetIn(guests[0]!, call)).toBe(false);
  expect(await mayAsk()).toBe(false);

  await owner.join(callID, inviteID);
  expect(await mayAsk()).toBe(true);
  for (const guest of guests) guest.act(callID, 'join_request', { inviteID });
  await owner.until(() => owner.state()?.waitingArea.participants.length === 3);
  const answerOf = async (guest?: TestClient) => (await guest!.next('conference:action-response')).params;
  owner.act(callID, 'join_response', { isAllowedToJoin: true }, guests[0]!.serviceId);
  expect(await answerOf(guests[0])).toMatchObject({ isAllowedToJoin: true });

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + HOUR });
  onTestFinished(() => void vi.useRealTimers());
  for (const guest of guests.slice(1)) expect(await answerOf(guest)).toMatchObject({ isAllowedToJoin: true });
});

test('a call that nobody came to has ended with its time, and a new date opens it again', async () => {
  const call = await plan(at(-2 * HOUR));
  const owner = await client('expert');
  expect((await view(call, call.defaultInvitationID)).data).toMatchObject({
    joinInformation: { hasEnded: true },
  });
  expect(await isLetIn(owner, call)).toBe(false);
  await save({}, call.callID);
  expect(await isLetIn(owner, call)).toBe(true);
});

async function setActive(id: string, isActive: boolean, form: Partial<UserForm> = {}) {
  const [inactiveSince, inactiveReason] = isActive ? [null, null] : [new Date().toISOString(), 'MANUALLY'];
  const quietly = { generatePassword: false, registrationMail: false, inactiveSince, inactiveReason };
  const user = newUser({ email: `${id}@example.com`, ...form, ...quietly });
  await restOf(platform, await signIn(platform, 'admin'))('PUT /api/users/:id', { id, body: { user } });
}

test('a colleague who was deactivated while the call was written is invited, and gets no mail', async () => {
  await setActive('technician', false);
  const call = await plan({ invitations: [{ user: 'technician' }] });
  expect(call.invitations.map(({ user }) => user?._id)).toContain('technician');
  expect(await mails()).toEqual([]);
});

test('a call that is over stays that of its organizer, deactivated or not', async () => {
  const call = await plan(at(-2 * HOUR));
  await setActive('expert', false);
  expect((await view(call, call.defaultInvitationID)).data).toMatchObject({ owner: { _id: 'expert' } });
});

test('a call that no colleague can take over is cancelled by mail, or over once the others have hung up', async () => {
  const admin = restOf(platform, await signIn(platform, 'admin'));
  await admin('POST /api/teams/', { body: { name: 'Press shop' } });
  const team = (await admin('GET /api/teams')).find(({ name }) => name === 'Press shop')!;
  const form = { team, generatePassword: false, registrationMail: false, password: 'Abcdef1!' };
  await admin('POST /api/users/', { body: newUser(form) });
  const token = await signIn(platform, 'nina', form.password);
  const invitations = [{ email: 'jane@example.org' }];
  const planned = async (title: string, startsIn = -MINUTE) =>
    (await save({ title, invitations, ...at(startsIn) }, '', token)).data as ScheduledCall;
  const [busy, early] = [await planned('Busy'), await planned('Early')];
  const later = await planned('Later', 5 * HOUR);
  const [nina, jane] = [await connectClient(platform, { token }), await client()];
  await jane.join(busy.callID, linkOf(busy, 'jane@example.org'));
  await nina.join(early.callID, early.defaultInvitationID);

  const { _id } = (await admin('GET /api/users')).find(({ email }) => email === 'nina@example.com')!;
  await setActive(_id, false, { email: 'nina@example.com', team });
  const hasEnded = async () =>
    ((await view(busy, linkOf(busy, 'jane@example.org'))).data as ScheduledCall).joinInformation?.hasEnded;
  expect(await hasEnded()).toBe(false);
  jane.act(busy.callID, 'hang_up');
  await expect.poll(hasEnded).toBe(true);
  for (const call of [busy, later]) expect(await isLetIn(jane, call)).toBe(false);
  expect((await mails()).join()).not.toContain('Cancelled');

  // By now nobody has deactivated them by mistake.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 6 * MINUTE });
  onTestFinished(() => void vi.useRealTimers());
  await platform.restart();
  await expect.poll(mails).toContain('To: jane@example.org Subject: Cancelled: Early');
  expect((await mails()).join()).not.toMatch(/Cancelled: (Busy|Later)/);
  vi.setSystemTime(Date.now() + 3 * HOUR);
  await platform.restart();
  await expect.poll(mails).toContain('To: jane@example.org Subject: Cancelled: Later');
});

test("a colleague has a deactivated organizer's calls until that one is back, and hears of each at once", async () => {
  const lead = await signIn(platform, 'lead');
  const agenda = async () => (await request(platform, PATH, { token: lead })).data as ScheduledCall[];
  const seen = async ({ callID }: ScheduledCall) => (await agenda()).find((call) => call.callID === callID);
  const ownerOf = async (call: ScheduledCall) => (await seen(call))?.owner?._id;
  const asOwner = async ({ callID }: ScheduledCall) =>
    (await request(platform, `${PATH}/${callID}`, { token: await signIn(platform, 'expert') })).data;

  const training = await plan({ ...at(HOUR), title: 'Training', trainingCall: true });
  const withLead = await plan({ invitations: [{ user: 'lead' }, { user: 'technician' }] });
  const mailsToLead = async () => (await mails()).filter((mail) => /lead@.*(Pump|Training)/.test(mail));
  const invited = 'To: lead@example.com Subject: Invitation';
  expect([await ownerOf(training), await ownerOf(withLead)]).toEqual([undefined, 'expert']);
  expect(await mailsToLead()).toEqual([`${invited}: Pump`]);
  await setActive('expert', false);
  expect([await ownerOf(training), await ownerOf(withLead)]).toEqual(['lead', 'lead']);
  expect(await mailsToLead()).toEqual([`${invited}: Pump`, `${invited}: Pump`, `${invited}: Training`]);

  const [lea, tara, guest] = [await client('lead'), await client('technician'), await client()];
  expect(await isLetIn(lea, training)).toBe(true);
  const invitations = [{ user: 'technician' }, { email: 'jane@example.org' }];
  // The editor sends back whom it has read.
  const read = (await seen(training))!.invitations.flatMap(({ user }) => (user ? { user: user._id } : []));
  expect(read).toContainEqual({ user: 'lead' });
  const soon = {
    ...at(-MINUTE),
    title: 'Training',
    trainingCall: true,
    invitations: [...read, ...invitations],
  };
  expect((await save(soon, training.callID, await signIn(platform, 'technician'))).status).toBe(403);
  expect((await save(soon, training.callID, lead)).status).toBe(200);
  expect((await mails()).filter((mail) => mail.endsWith('Changed: Training'))).toEqual([
    'To: jane@example.org Subject: Changed: Training',
    'To: technician@example.com Subject: Changed: Training',
  ]);
  await lea.join(training.callID, training.defaultInvitationID);
  const joining = guest.join(training.callID, linkOf(training, 'jane@example.org'));
  const waiting = await lea.until(() => lea.state()?.waitingArea.participants[0]);
  lea.act(training.callID, 'join_response', { isAllowedToJoin: true }, waiting.id);
  await joining;
  expect(lea.state()?.activeArea.participants[0]?.roles).toEqual(['moderator']);

  await setActive('expert', true, { name: 'Erik Expert' });
  expect([await ownerOf(training), await ownerOf(withLead)]).toEqual([undefined, 'expert']);
  expect(await asOwner(withLead)).toEqual(withLead);
  const { invitations: guests } = (await asOwner(training)) as ScheduledCall;
  expect(guests).toEqual(training.invitations);
  const news = (await mailTexts()).find((text) => /^To: lead@.*\nSubject: Changed: Training/.test(text));
  expect(news).toContain('Erik Expert looks after this call from now on.');
  const erik = await signIn(platform, 'expert');
  const own = (await request(platform, PATH, { token: erik })).data;
  expect(own).toContainEqual(expect.objectContaining({ callID: training.callID }));
  const told = await restOf(platform, erik)('GET /api/users/me/notifications');
  const changes = told.filter(({ category }) => category === 'scheduled_call_updated');
  expect(changes.map(({ metadata }) => metadata)).toContainEqual(
    expect.objectContaining({ title: training.title }),
  );
  expect(
    (await request(platform, `${PATH}/${withLead.callID}`, { token: lead, method: 'DELETE' })).status,
  ).toBe(403);
  await setActive('expert', false);
  const many = Array.from({ length: 199 }, (_, place) => ({ email: `guest${place}@example.org` }));
  const all = [{ user: 'expert' }, { user: 'lead' }, { user: 'technician' }, ...many];
  expect((await save({ invitations: all }, withLead.callID, lead)).status).toBe(200);
  expect(
    (await request(platform, `${PATH}/${withLead.callID}`, { token: lead, method: 'DELETE' })).status,
  ).toBe(200);
  await tara.until(() =>
    tara.heard.find(({ payload }) => JSON.stringify(payload)?.includes('scheduled_call_cancelled')),
  );
});

test('a call that an earlier version had given to a colleague goes back to its owner', async () => {
  const { callID } = await plan({ invitations: [{ user: 'lead' }] });
  const records = openRecords(platform.folder);
  const owner = { _id: 'lead', name: 'Lea Lead', email: 'lead@example.com' };
  openCalls(records).change(callID, { owner, awaitedOwner: 'expert' });
  records.close();
  await platform.restart();
  expect((await save({}, callID)).data).toMatchObject({ owner: { _id: 'expert' } });
  expect((await save({}, callID, await signIn(platform, 'lead'))).status).toBe(403);
});

test('guests wait only where there is a waiting area; in a training everybody does, and is restricted', async () => {
  const [owner, technician, guest] = [await client('expert'), await client('technician'), await client()];
  expect(await isLetIn(guest, await plan({ waitingArea: false }))).toBe(true);

  const { callID, defaultInvitationID: inviteID } = await plan({ trainingCall: true });
  await owner.join(callID, inviteID);
  const joining = technician.join(callID, inviteID);
  const waiting = await owner.until(() => owner.state()?.waitingArea.participants[0]);
  owner.act(callID, 'join_response', { isAllowedToJoin: true }, waiting.id);
  await joining;
  expect(technician.state()).toMatchObject({
    type: 'training',
    activeArea: { participants: [{ roles: ['moderator'] }, { roles: ['restricted'] }] },
  });
});

test('invited users hear once that the door is open, also across a restart, and that it has begun', async () => {
  const technician = await client('technician');
  const news = (category: string) =>
    technician.heard.filter(
      ({ payload }) => (payload as { category?: string } | undefined)?.category === category,
    );
  const call = await plan();
  await technician.until(() => news('scheduled_call_active')[0]);
  await platform.restart();
  await technician.register();
  await (await client('expert')).join(call.callID, call.defaultInvitationID);
  const { payload } = await technician.until(() => news('scheduled_call_started')[0]);
  expect(payload).toMatchObject({ metadata: { invitations: [{ inviteID: linkOf(call, 'technician') }] } });

  const another = await plan({ title: 'Another' });
  await technician.until(() => news('scheduled_call_active')[1]);
  expect(news('scheduled_call_active')).toMatchObject(
    ['Pump', 'Another'].map((title) => ({ payload: { metadata: { title } } })),
  );

  await request(platform, `${PATH}/${another.callID}`, { token: expert, method: 'DELETE' });
  const { _id } = news('scheduled_call_active')[1]!.payload as { _id: string };
  expect(await technician.next('notification:removed')).toEqual({ ids: [_id] });
});

test('who is invited reads the latest word about a call, and none that it has replaced', async () => {
  const rest = restOf(platform, await signIn(platform, 'technician'));
  const isSeed = new Set((await rest('GET /api/users/me/notifications')).map(({ _id }) => _id));
  const seen = async () =>
    (await rest('GET /api/users/me/notifications'))
      .filter(({ _id }) => !isSeed.has(_id))
      .map(({ category, metadata }) => ({ category, ...(metadata as { title: string; date: string }) }));
  const wordOf = (what: string, title: string, startDate: number) => [
    { category: `scheduled_call_${what}`, call: callID, title, date: new Date(startDate).toISOString() },
  ];
  const [soon, later] = [at(HOUR), at(3 * HOUR)];
  const { callID } = await plan(soon);
  expect(await seen()).toEqual(wordOf('invite', 'Pump', soon.startDate));
  await save({ ...later, title: 'Pump 2' }, callID);
  expect(await seen()).toEqual(wordOf('updated', 'Pump 2', later.startDate));
  await save({ ...later, invitations: [] }, callID);
  expect(await seen()).toEqual(wordOf('cancelled', 'Pump 2', later.startDate));
  await save(later, callID);
  expect(await seen()).toEqual(wordOf('invite', 'Pump', later.startDate));
});

test('that a call is open is told as long as it is, also when it ends while the platform is down', async () => {
  const rest = restOf(platform, await signIn(platform, 'technician'));
  const expectTold = (isTold: boolean, { callID }: ScheduledCall) =>
    expect
      .poll(() => rest('GET /api/users/me/notifications'), { timeout: 5000 })
      .toSatisfy(
        (list: NotificationRecord[]) =>
          list.some(
            ({ category, metadata }) =>
              category === 'scheduled_call_active' && (metadata as { call: string }).call === callID,
          ) === isTold,
      );
  const later = at(2 * HOUR);
  const [first, second] = [await plan(), await plan(later)];
  await expectTold(true, first);
  vi.useFakeTimers({ toFake: ['Date'], now: later.startDate + MINUTE });
  onTestFinished(() => void vi.useRealTimers());
  await expectTold(false, first);
  await expectTold(true, second);
  vi.setSystemTime(later.targetEndDate + MINUTE);
  await platform.restart();
  await expectTold(false, second);
});

test('a picture is shown without a sign-in, but only by an invitation to its own call', async () => {
  const list = (await request(platform, PATH, { token: expert })).data as ScheduledCall[];
  const [pictured, other] = [
    list.find((call) => call.joinPreviewImage)!,
    list.find((call) => !call.joinPreviewImage)!,
  ];
  const statusOf = async ({ callID }: ScheduledCall, { defaultInvitationID }: ScheduledCall) =>
    (await request(platform, `/api/files/scheduledCallFile/demo-press/${callID}/${defaultInvitationID}`))
      .status;
  expect([
    await statusOf(pictured, pictured),
    await statusOf(pictured, other),
    await statusOf(other, other),
  ]).toEqual([200, 404, 404]);
});
