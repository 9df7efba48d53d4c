import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import type { Absence } from '../../../../src/protocol/availability.ts';
import {
  connectClient,
  request,
  restOf,
  signIn,
  startPlatform,
  type TestClient,
  type TestPlatform,
} from '../../../testing.ts';

let platform: TestPlatform;
let expert: TestClient;
let technician: TestClient;

const party = (name: string) => ({ id: `${name}@example.com` });
const come = async (name: string) => connectClient(platform, { token: await signIn(platform, name) });
const restAs = async (name: string) => restOf(platform, await signIn(platform, name));

/** What was sent before has been dealt with. */
async function settle(...clients: TestClient[]) {
  for (const client of clients) {
    client.emit('connection:ping');
    await client.next('connection:pong');
  }
}

const signalsOf = ({ heard }: TestClient) =>
  heard.map(({ event }) => event).filter((event) => event.startsWith('callControl:'));

async function missedCalls(name: string) {
  const notifications = await (await restAs(name))('GET /api/users/me/notifications');
  const recent = notifications.filter(({ date }) => Date.now() - Date.parse(date) < 30_000);
  return recent.flatMap((one) => (one.category === 'missed_call' ? one.metadata.partner?.id : []));
}

async function setAbsence(name: string, absence: Partial<Absence>) {
  const body = {
    presence: null,
    absence: { calls_forward_to: null, from: null, until: null, message: '', ...absence },
  };
  await (
    await restAs(name)
  )('PUT /api/users/me/availability', { body });
}

async function ring() {
  const payload = { _id: 'm1', name: 'Press', readableFields: 'Long notes. '.repeat(4000) };
  expert.emit('callControl:CALLINVITE', { to: party('technician'), payload });
  return technician.next('callControl:CALLINVITE');
}

async function startCall() {
  await ring();
  technician.emit('callControl:ACCEPTCALL', { to: { ...party('expert'), role: 'receiver' } });
  const joined = await expert.next('callControl:callJoined');
  await technician.next('callControl:callJoined');
  for (const member of [expert, technician]) await member.enter(joined.callID);
  return joined;
}

beforeEach(async () => {
  platform = await startPlatform();
  [expert, technician] = await Promise.all([come('expert'), come('technician')]);
});
afterEach(() => platform.close());

test('an accepted invitation makes a call of the two, which its caller owns', async () => {
  expect(await ring()).toMatchObject({
    from: { id: 'expert@example.com', name: 'Erik Expert' },
    method: 'INVITE',
    payload: { name: 'Press' },
  });
  const { participants } = await startCall();
  expect(participants.map(({ name }) => name)).toEqual(['Erik Expert', 'Tara Technician']);
  expect(await expert.next('callControl:ACCEPTCALL')).toMatchObject({
    method: 'OK',
    to: { role: 'receiver' },
  });
  expect(technician.state()?.activeArea.participants[0]).toMatchObject({ roles: ['moderator'] });
  expect(await missedCalls('technician')).toEqual([]);
});

test.each([
  ['declined', () => technician.emit('callControl:DECLINECALL', { to: party('expert') }), ['DECLINECALL'], 0],
  ['answered busy', () => technician.emit('callControl:BUSY', { to: party('expert') }), ['BUSY'], 1],
  ['withdrawn', () => expert.emit('callControl:CALLCANCEL', { to: party('technician') }), ['CALLCANCEL'], 1],
  [
    'timed out on both sides',
    () =>
      [expert, technician].map((side) => side.emit('callControl:INVITETIMEOUT', { to: party('technician') })),
    [],
    1,
  ],
])('an invitation that was %s can be accepted no more', async (_, end, told, missed) => {
  await ring();
  end();
  await settle(expert, technician, expert);
  expect([...signalsOf(expert), ...signalsOf(technician)]).toEqual(told.map((name) => `callControl:${name}`));
  expect(await missedCalls('technician')).toHaveLength(missed);

  technician.heard.length = 0;
  technician.emit('callControl:ACCEPTCALL', { to: party('expert') });
  await settle(technician);
  expect(signalsOf(technician)).toEqual(['callControl:CALLCANCEL']);
});

test('whose line breaks ends the ringing for the other', async () => {
  await platform.close();
  platform = await startPlatform({ patience: 900 });
  [expert, technician] = await Promise.all([come('expert'), come('technician')]);
  await ring();
  technician.socket.disconnect();
  await expert.next('callControl:USERNOTPRESENT');
  technician = await come('technician');
  await ring();
  expert.socket.disconnect();
  expect(await technician.next('callControl:CALLCANCEL')).toMatchObject({ from: party('expert') });
});

test('it rings again for whoever is back after each of several moments, or goes on with another device', async () => {
  const { date } = await ring();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  for (const moment of [3000, 3000]) {
    technician.socket.disconnect();
    await expert.next('connection:userDisconnected');
    vi.advanceTimersByTime(moment);
    technician.socket.connect();
    await technician.register('connection:reRegisterConnection');
    // The same call, which they may have declined meanwhile.
    expect(await technician.next('callControl:CALLINVITE')).toMatchObject({ date });
  }
  vi.useRealTimers();
  const phone = await come('technician');
  await phone.next('callControl:CALLINVITE');
  phone.emit('callControl:ACCEPTCALL', { to: party('expert') });
  await Promise.all([expert, phone].map((side) => side.next('callControl:callJoined')));
  expect(signalsOf(expert)).not.toContain('callControl:USERNOTPRESENT');
  expect(await missedCalls('technician')).toEqual([]);
});

test('who was rung anew hears when the caller has given up', async () => {
  const invitation = await ring();
  technician.socket.disconnect();
  await expert.next('connection:userDisconnected');
  technician.socket.connect();
  await technician.register('connection:reRegisterConnection');
  await technician.next('callControl:CALLINVITE');
  expert.emit('callControl:INVITETIMEOUT', invitation);
  expect(await technician.next('callControl:CALLCANCEL')).toMatchObject({ from: party('expert') });
  expect(await missedCalls('technician')).toEqual(['expert@example.com']);
});

test('whose line broke as their call was accepted hears of it over the next, and gets in', async () => {
  await ring();
  technician.emit('callControl:ACCEPTCALL', { to: party('expert') });
  const { callID } = await technician.next('callControl:callJoined');
  await technician.enter(callID);
  await expert.next('callControl:callJoined');
  expert.heard.length = 0;
  expert.socket.disconnect().connect();
  await expert.register('connection:reRegisterConnection');
  expect(await expert.next('callControl:callJoined')).toMatchObject({ callID });
  // A client that has withdrawn the call meanwhile knows by this that it must leave.
  expect(await expert.next('callControl:ACCEPTCALL')).toMatchObject({ from: party('technician') });
  await expert.enter(callID);
  expect(expert.state()?.activeArea.participants).toHaveLength(2);

  // A member who takes part already isn't told of it again.
  expert.heard.length = 0;
  expert.socket.disconnect().connect();
  await expert.register('connection:reRegisterConnection');
  await settle(expert);
  expect(signalsOf(expert)).not.toContain('callControl:callJoined');
});

test.each([
  ['is in it when the client has only registered once more', { isCutOff: false, isNewPage: false }, 'active'],
  [
    'is in it when the line broke while the screen was on its way',
    { isCutOff: true, isNewPage: false },
    'active',
  ],
  ['has given it up when the client was loaded anew', { isCutOff: true, isNewPage: true }, 'ended'],
])('who has accepted a call and not joined yet %s', async (_, { isCutOff, isNewPage }, resultStatus) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await ring();
  technician.emit('callControl:ACCEPTCALL', { to: party('expert') });
  const { callID } = await technician.next('callControl:callJoined');
  if (isCutOff) technician.socket.disconnect().connect();
  if (isNewPage) await technician.register();
  await technician.register('connection:reRegisterConnection');

  // The caller's page is loaded anew, so nobody else holds the call open.
  expert.socket.disconnect().connect();
  await expert.register();
  vi.advanceTimersByTime(5000);
  technician.emit('callControl:callInformation', { callID });
  expect(await technician.next('callControl:callInformation')).toMatchObject({ resultStatus });
});

test('nobody but its parties has a say in an invitation, and guests ring nobody', async () => {
  const [guest, lead] = await Promise.all([connectClient(platform), come('lead')]);
  await ring();
  guest.emit('callControl:CALLINVITE', { to: party('technician') });
  for (const stranger of [guest, lead]) {
    stranger.emit('callControl:CALLCANCEL', { to: party('technician') });
    stranger.emit('callControl:ACCEPTCALL', { to: party('expert') });
    stranger.emit('callControl:DECLINECALL', { to: party('expert') });
    stranger.emit('callControl:MULTIPOINTCALLINVITE', { to: party('technician'), body: { callID: 'any' } });
  }
  await settle(guest, lead, expert, technician);
  expect([...signalsOf(expert), ...signalsOf(technician)]).toEqual([]);
});

test.each([
  ['an administrator', 'admin', 'USERNOTPRESENT'],
  ['nobody', 'unknown', 'USERNOTPRESENT'],
  ['somebody without a client', 'company', 'USERNOTPRESENT'],
  ['somebody without a client, who forwards to the caller', 'lead', 'USERNOTPRESENT'],
] as const)('a call to %s does not ring', async (_, name, answer) => {
  expert.emit('callControl:CALLINVITE', { to: party(name) });
  await settle(expert);
  expect(signalsOf(expert)).toEqual([`callControl:${answer}`]);
});

test('a forward leads to who takes the calls, also when they forward back', async () => {
  technician.emit('callControl:CALLINVITE', { to: party('lead') });
  const { origin, forward } = await technician.next('callControl:REDIRECTCALL');
  expect([origin.name, forward.name]).toEqual(['Lea Lead', 'Erik Expert']);
  technician.emit('callControl:CALLINVITE', { to: forward, origin });
  expect(await expert.next('callControl:CALLINVITE')).toMatchObject({ origin });
  technician.emit('callControl:CALLINVITE', { to: forward, origin: party('admin') });
  expect((await expert.next('callControl:CALLINVITE')).origin).toBeUndefined();

  await setAbsence('expert', { calls_forward_to: 'lead' });
  technician.heard.length = 0;
  const lead = await come('lead');
  technician.emit('callControl:CALLINVITE', { to: party('lead') });
  const back = await technician.next('callControl:REDIRECTCALL');
  technician.emit('callControl:CALLINVITE', { to: back.forward, origin: back.origin });
  expect(await expert.next('callControl:CALLINVITE')).toMatchObject({ origin: back.origin });
  // Who takes the calls may have to ask.
  expert.emit('callControl:CALLINVITE', { to: party('lead') });
  expect(await lead.next('callControl:CALLINVITE')).toMatchObject({ from: party('expert') });
});

interface Push {
  pushToken: string;
  additionalData: { category: string; metadata: object };
}

/** Resolves with a way to read what the technician's phone is sent, in no order. */
async function registerPhone() {
  const body = { pushToken: 'token', pushType: 'FCM', device: 'phone' };
  await (
    await restAs('technician')
  )('PUT /api/users/me/pushInfo', { body });
  const folder = join(platform.folder, 'pushes');
  return async () => {
    const texts = await Promise.all(
      (await readdir(folder)).map((file) => readFile(join(folder, file), 'utf8')),
    );
    return texts.map((text) => JSON.parse(text) as Push);
  };
}

async function sleep() {
  technician.socket.disconnect();
  await expert.next('connection:userDisconnected');
}

test('a sleeping phone is woken, and rings as soon as it is there, whether its push message was touched or not', async () => {
  const pushes = await registerPhone();
  await sleep();
  expert.emit('callControl:CALLINVITE', { to: party('technician'), payload: { name: 'Press' } });
  expect(await expert.next('callControl:PUSHCALLSTART')).toMatchObject({
    to: party('technician'),
    multi: false,
  });
  const additionalData = { category: 'call', metadata: { callerId: 'expert@example.com' } };
  await vi.waitFor(async () =>
    expect(await pushes()).toMatchObject([{ pushToken: 'token', additionalData }]),
  );

  technician = await come('technician');
  expect(await technician.next('callControl:CALLINVITE')).toMatchObject({ payload: { name: 'Press' } });
  technician.emit('callControl:PUSHCALLACCEPT', { acceptFrom: 'expert@example.com' });
  await expert.next('callControl:PUSHCALLACCEPTED');
  expert.emit('callControl:CALLINVITE', { to: party('technician'), payload: {} });
  expect(await technician.next('callControl:CALLINVITE')).toMatchObject({ payload: { name: 'Press' } });
});

test('of two phones the one that was used last is woken, and the other when that one is off', async () => {
  const pushes = await registerPhone();
  const body = { pushToken: 'used', pushType: 'FCM', device: 'phone' };
  await restOf(platform, technician.token)('PUT /api/users/me/pushInfo', { body });
  await sleep();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  expert.emit('callControl:CALLINVITE', { to: party('technician') });
  await expert.next('callControl:PUSHCALLSTART');
  await vi.waitFor(async () => expect(await pushes()).not.toEqual([]));
  expect(await pushes()).toMatchObject([{ pushToken: 'used' }]);
  vi.advanceTimersByTime(10_000);
  await vi.waitFor(async () => expect(await pushes()).toHaveLength(2));
  expect((await pushes()).map(({ pushToken }) => pushToken).toSorted()).toEqual(['token', 'used']);
});

test('an invitation to a group call reaches both phones, whichever was used last', async () => {
  const pushes = await registerPhone();
  const body = { pushToken: 'used', pushType: 'FCM', device: 'phone' };
  await restOf(platform, technician.token)('PUT /api/users/me/pushInfo', { body });
  await sleep();
  await request(platform, '/api/v1/calls', {
    token: expert.token,
    body: { participants: [{ _id: 'technician' }] },
  });
  const told = async () => (await pushes()).map(({ pushToken }) => pushToken).toSorted();
  await vi.waitFor(async () => expect(await told()).toEqual(['token', 'used']));
});

test('a phone that is locked while it rings is woken at once, but not when they go on with another device', async () => {
  const pushes = await registerPhone();
  await ring();
  await sleep();
  await expert.next('callControl:PUSHCALLSTART');
  await vi.waitFor(async () => expect(await pushes()).toHaveLength(1));

  for (const device of [await come('technician'), await come('technician')])
    await device.next('callControl:CALLINVITE');
  expect(await missedCalls('technician')).toEqual([]);
  expect(await pushes()).toHaveLength(1);
});

test('a sleeping phone is woken for a call that its owner has left, and else finds the way back there', async () => {
  const pushes = await registerPhone();
  const { callID } = await startCall();
  technician.act(callID, 'hang_up');
  await sleep();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const calledAgain = (outcome: string) => () =>
    expert.state()?.absentArea.participants[0]?.calledAgain === outcome;
  expert.act(callID, 'reinvite', party('technician'));
  await expert.until(calledAgain('ringing'));
  vi.advanceTimersByTime(35_000);
  await expert.until(calledAgain('unreachable'));
  expert.act(callID, 'reinvite', party('technician'));
  await expert.until(calledAgain('ringing'));
  vi.useRealTimers();
  await vi.waitFor(async () => {
    const sent = (await pushes()).map(({ additionalData }) => additionalData.category);
    expect(sent.toSorted()).toEqual(['call', 'call', 'conference_invite']);
  });
  technician = await come('technician');
  expect(await technician.next('callControl:MULTIPOINTCALLINVITE')).toMatchObject({ body: { callID } });
});

test('a sleeping phone hears of a missed call and of an invitation', async () => {
  const pushes = await registerPhone();
  await sleep();
  expert.emit('callControl:CALLINVITE', { to: party('technician') });
  await expert.next('callControl:PUSHCALLSTART');
  expert.emit('callControl:CALLCANCEL', { to: party('technician') });
  const value = { _id: 'technician', name: 'Tara Technician', email: 'technician@example.com' };
  const callData = {
    title: '',
    description: '',
    tags: [],
    invitations: [{ type: 'contacts' as const, value }],
  };
  const body = { participants: [], obj: true as const, callData };
  await (
    await restAs('expert')
  )('POST /api/v1/calls', { query: {}, body });
  const byCategory = async () =>
    Object.fromEntries(
      (await pushes()).map(({ additionalData }) => [additionalData.category, additionalData.metadata]),
    );
  await vi.waitFor(async () =>
    expect(await byCategory()).toMatchObject({
      call: { callerId: 'expert@example.com' },
      missed_call: { partner: party('expert') },
      conference_invite: { partner: { name: 'Erik Expert' } },
    }),
  );
});

test.each<['multipointCallJoined' | 'callJoined', string, (third: TestClient, body: object) => void]>([
  [
    'multipointCallJoined',
    'accept',
    (third, body) => third.emit('callControl:ACCEPTMULTIPOINTCALL', { to: party('technician'), body }),
  ],
  [
    'callJoined',
    'call one of them instead',
    (third) => third.emit('callControl:CALLINVITE', { to: party('expert') }),
  ],
])(
  'a third who is rung into the call hears %s when they %s, and says goodbye once',
  async (joined, _, answer) => {
    const { callID } = await startCall();
    const third = await come('company');
    technician.emit('callControl:MULTIPOINTCALLINVITE', { to: party('company'), body: { callID } });
    await third.next('callControl:MULTIPOINTCALLINVITE');
    expert.heard.length = 0;
    answer(third, { callID });
    expect((await third.next(`callControl:${joined}`)).participants).toHaveLength(3);
    expect(await expert.next('callControl:userJoined')).toMatchObject({ callID, name: 'Cora Company' });

    await third.enter(callID);
    third.act(callID, 'hang_up');
    const goodbye = { callID, method: 'BYE', module: 'conference', body: {} };
    third.emit('callControl:callMessage', goodbye);
    third.emit('callControl:callMessage', goodbye);
    await settle(third, expert);
    expect(signalsOf(expert).filter((event) => event === 'callControl:callMessage')).toHaveLength(1);
  },
);

test.each<[string, (third: TestClient) => void]>([
  [
    'has declined a call',
    (third) => third.emit('callControl:DECLINEMULTIPOINTCALL', { to: party('technician') }),
  ],
  [
    "hasn't answered one",
    () => technician.emit('callControl:INVITETIMEOUT', { from: party('technician'), to: party('company') }),
  ],
])('whoever %s is not led into it when they ring one of its members', async (_, end) => {
  const { callID } = await startCall();
  const third = await come('company');
  technician.emit('callControl:MULTIPOINTCALLINVITE', { to: party('company'), body: { callID } });
  await third.next('callControl:MULTIPOINTCALLINVITE');
  end(third);
  await settle(third, technician);
  third.emit('callControl:CALLINVITE', { to: party('expert') });
  expect(await expert.next('callControl:CALLINVITE')).toMatchObject({ from: party('company') });
});

test('a message comes back to its sender, a broadcast does not', async () => {
  const { callID } = await startCall();
  const message = { callID, method: 'MESSAGE', module: 'chat' };
  expert.emit('callControl:broadcastCallMessage', { ...message, body: 'to the others' });
  expert.emit('callControl:callMessage', { ...message, body: 'to all' });
  expect((await expert.next('callControl:callMessage')).body).toBe('to all');
  expect((await technician.next('callControl:callMessage')).body).toBe('to the others');
});

test('the stage is one member’s until the claim ends or its holder leaves', async () => {
  const { callID } = await startCall();
  async function claim(client: TestClient, content = 'camera') {
    client.emit('callControl:CLAIM', { callID, content, time: 7 });
    const answer = await client.next('callControl:CLAIMANSWER');
    expect(answer.content).toBe(content);
    return answer.allowed;
  }
  expect(await claim(await come('lead'))).toBe(false);
  expect([await claim(expert, 'screen'), await claim(technician)]).toEqual([true, false]);
  expert.emit('callControl:CLAIMENDED', { callID, content: 'screen' });
  expert.act(callID, 'unmute_session', { type: 'video', content: 'camera' });
  await settle(expert);
  expect([await claim(technician), await claim(expert)]).toEqual([true, false]);
  expect(await expert.next('callControl:STOPSENDING')).toEqual({ content: 'camera' });
  technician.act(callID, 'hang_up');
  await settle(technician);
  expect(await claim(expert)).toBe(true);
});

test('whose role is restricted stops nobody by hand-made messages, draws nothing, closes no board and rings nobody', async () => {
  const { callID } = await startCall();
  const third = await come('company');
  expert.act(callID, 'unmute_session', { type: 'video', content: 'camera' });
  const { id } = party('technician');
  expert.act(callID, 'moderate_participant_role', { role: 'restricted' }, [id]);
  await technician.until(
    () => technician.state()?.activeArea.participants.find((one) => one.id === id)?.roles[0] === 'restricted',
  );
  expert.heard.length = 0;
  for (const content of ['camera', 'screen', 'whiteboard'] as const) {
    technician.emit('callControl:CLAIM', { callID, content, time: Date.now() });
    expect(await technician.next('callControl:CLAIMANSWER')).toMatchObject({ allowed: false });
  }
  technician.emit('callControl:MULTIPOINTCALLINVITE', { to: party('company'), body: { callID } });
  await technician.next('callControl:ActionNotPermitted');
  const say = (module: string, body: unknown) =>
    technician.emit('callControl:broadcastCallMessage', { callID, method: 'MESSAGE', module, body });
  say('conference', 'cameraClaimed');
  say('pointer', { message: 'POINT', pointerData: { percentX: 1, percentY: 1 } });
  for (const message of ['CLEAR', 'BYE']) say('whiteboard', { message });
  say('cadViewer', { message: 'CAMERA', aMsg: { command: 'camera' } });
  // The sender's picture would go onto a board, become a blur, or lie below a question.
  for (const module of ['conference', 'remoteSettings']) say(module, { action: 'REMOTESNAPSHOT' });
  say('conference', { action: 'REMOTEQUALITY', quality: { id: 'GPRS' } });
  say('remoteSettings', { action: 'SETREMOTEQUALITY', quality: { id: 'GPRS' } });
  say('remoteSettings', { action: 'PERMISSIONREQUEST', devices: ['camera'] });
  say('whiteboard', { message: 'READY' });
  expect((await expert.next('callControl:callMessage')).body).toEqual({ message: 'READY' });
  await settle(third);
  expect([...signalsOf(expert), ...signalsOf(third)]).toEqual([]);
});

test('experts hear who waits, and let them in', async () => {
  const { callID, defaultInvitationID: inviteID } = await startCall();
  const guest = await connectClient(platform, { name: 'Robin' });
  guest.act(callID, 'join_request', { inviteID });
  expect(await expert.next('scheduling:invitations')).toMatchObject([
    { name: 'Robin', email: guest.serviceId },
  ]);
  expect(await expert.next('notification:new')).toMatchObject({ category: 'join_request' });

  const answer = { callID, email: guest.serviceId };
  technician.emit('scheduling:invite-response', { ...answer, isAllowedToJoin: false });
  await settle(technician);
  expert.emit('scheduling:invite-response', { ...answer, isAllowedToJoin: true });
  expect((await guest.next('conference:action-response')).params).toMatchObject({ isAllowedToJoin: true });
  expect(await expert.next('scheduling:invitations')).toEqual([]);
  expect(technician.heard.map(({ event }) => event)).not.toContain('scheduling:invitations');

  // Without the notification, somebody who was in the call and comes back later would wait unnoticed.
  await guest.enter(callID);
  guest.act(callID, 'hang_up');
  await settle(guest, expert);
  expert.heard.length = 0;
  guest.act(callID, 'join_request', { inviteID });
  expect(await expert.next('notification:new')).toMatchObject({ category: 'join_request' });

  guest.emit('scheduling:request-status', { callID, inviteID });
  await settle(guest);
  guest.heard.length = 0;
  expert.emit('callControl:updateRequestingRecording', { callID, isRequestingRecording: true });
  const { joinInformation } = await guest.next('scheduling:call-information');
  expect(joinInformation.isRecordingOrRequestingRecording).toBe(true);
});

test('the number of who is rung or was just called by another leads nobody in unasked', async () => {
  const [lead, customer] = await Promise.all([come('lead'), connectClient(platform)]);
  const call = (caller: TestClient, { serviceId, password }: TestClient) =>
    caller.emit('callControl:establishServiceSession', { serviceId, password });
  await ring();
  call(lead, technician);
  expect(await technician.next('callControl:CALLINVITE')).toMatchObject({ from: party('lead') });
  technician.emit('callControl:BUSY', { to: party('lead') });
  await lead.next('callControl:userIsBusy');
  call(lead, customer);
  await lead.next('callControl:serviceSessionRequested');
  call(expert, customer);
  expect(await customer.next('callControl:CALLINVITE')).toMatchObject({ from: party('expert') });
});
