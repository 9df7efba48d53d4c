import { readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';

import { HOUR } from '../../core/time.ts';
import {
  closePage,
  connectClient,
  request,
  restOf,
  signIn,
  startPlatform,
  startSession,
  type TestClient,
  type TestPlatform,
} from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

const EXPERT = 'expert@example.com';
let platform: TestPlatform;

beforeAll(async () => {
  platform = await startPlatform({ patience: 300 });
});

afterAll(() => platform.close());

const active = (client: TestClient) => client.state()?.activeArea.participants ?? [];
const member = (client: TestClient, id: string) => active(client).find((entry) => entry.id === id);

/** The line breaks; the client comes back by itself. */
async function loseLine({ socket }: TestClient) {
  const isBack = new Promise<void>((resolve) => socket.io.once('reconnect', () => resolve()));
  (socket.io.engine.transport as any).ws.terminate();
  await isBack;
}

/** Nothing comes or goes any more, and only the client notices: the platform goes on talking into the dead line. */
function loseLineUnnoticed({ socket }: TestClient) {
  const { ws } = socket.io.engine.transport as any;
  const notice = ws.onclose;
  Object.assign(ws, { onmessage: null, onclose: null, send() {}, close() {} });
  return async function comeBack() {
    const isBack = new Promise<void>((resolve) => socket.io.once('reconnect', () => resolve()));
    notice({});
    await isBack;
  };
}

test('an expert and a customer meet in a service session', async () => {
  const { expert, customer, callID } = await startSession(platform);
  await expert.until(() => member(expert, customer.serviceId)?.live.video.send);

  expect(active(expert).map(({ id }) => id)).toEqual([EXPERT, customer.serviceId]);
  expect(member(expert, customer.serviceId)).toMatchObject({
    name: 'Kim',
    isLoggedIn: false,
    live: { audio: { send: true, receive: true, muted: false }, video: { muted: false, codecs: ['VP8'] } },
  });
  expect(member(customer, EXPERT)!.live.video).toMatchObject({ send: false, receive: true });

  customer.act(callID, 'mute_session', { type: 'video' });
  expert.act(callID, 'unmute_session', { type: 'video', content: 'camera', codecs: ['VP9'] });
  await customer.until(() => member(customer, EXPERT)?.live.video.send);
  const mirrored = customer.state();
  customer.emit('conference:request-state-complete', { callID });
  await customer.next('conference:state-complete');
  const { state, version } = await customer.next('conference:state-complete');
  expect(mirrored).toEqual(state);
  expect(customer.version()).toBe(version);
});

test('a service session needs a right, the right combination, and a customer who is free', async () => {
  const customer = await connectClient(platform);
  const technician = await connectClient(platform, { token: await signIn(platform, 'technician') });
  const expert = await connectClient(platform, { token: await signIn(platform, 'lead') });
  const another = await connectClient(platform, { token: await signIn(platform, 'expert') });
  const right = { serviceId: customer.serviceId, password: customer.password };

  technician.emit('callControl:establishServiceSession', right);
  await technician.next('callControl:ActionNotPermitted');
  expert.emit('callControl:establishServiceSession', { ...right, password: '00000' });
  await expert.next('callControl:wrongCombination');
  platform.media.stop();
  expert.emit('callControl:establishServiceSession', right);
  await expert.next('callControl:noConnectionToMediaserver');
  platform.media.start();

  expert.emit('callControl:establishServiceSession', right);
  const { callID, defaultInvitationID } = await customer.next('callControl:serviceSessionRequested');
  await customer.join(callID, defaultInvitationID);
  another.emit('callControl:establishServiceSession', right);
  await customer.next('callControl:CALLINVITE');
  customer.emit('callControl:BUSY', { to: { id: EXPERT } });
  await another.next('callControl:userIsBusy');

  // The right combination in between wipes no guess out: it may be that of a client of their own.
  for (let guess = 1; guess < 5; guess++) {
    expert.emit('callControl:establishServiceSession', { ...right, password: '11111' });
    await expert.next('callControl:wrongCombination');
  }
  expert.emit('callControl:establishServiceSession', right);
  await expert.next('callControl:ActionNotPermitted');
});

test('a guest whose fresh page asks again stays at the door, and one whose page is gone leaves it', async () => {
  const { expert, callID, inviteID } = await startSession(platform);
  const [back, gone] = [await connectClient(platform), await connectClient(platform)];
  const waiting = () => expert.state()?.waitingArea.participants.map(({ id }) => id) ?? [];
  const knock = (guest: TestClient) => guest.act(callID, 'join_request', { inviteID });
  for (const guest of [back, gone]) knock(guest);
  await expert.until(() => waiting().length === 2);
  await loseLine(back);
  await back.register();
  knock(back);
  gone.socket.io.reconnection(false);
  (gone.socket.io.engine.transport as any).ws.terminate();
  await expert.until(() => !waiting().includes(gone.serviceId));
  expect(waiting()).toEqual([back.serviceId]);
});

test('a customer whose line was dead when the expert came gets into the session over the next', async () => {
  const customer = await connectClient(platform);
  const expert = await connectClient(platform, { token: await signIn(platform, 'expert') });
  const sessions = () =>
    customer.heard.filter(({ event }) => event === 'callControl:serviceSessionRequested').length;
  const comeBack = loseLineUnnoticed(customer);
  const { serviceId, password } = customer;
  expert.emit('callControl:establishServiceSession', { serviceId, password });
  await expert.next('callControl:serviceSessionRequested');
  await comeBack();
  expect(sessions()).toBe(0);
  await customer.register('connection:reRegisterConnection');
  const news = await customer.next('callControl:serviceSessionRequested');
  const { callID, defaultInvitationID } = news;
  expect(news.isRepeated).toBe(true);

  // A customer who has been in the call isn't called again.
  await expert.join(callID, defaultInvitationID);
  await customer.join(callID, defaultInvitationID);
  await customer.register('connection:reRegisterConnection');
  customer.emit('connection:ping');
  await customer.next('connection:pong');
  expect(sessions()).toBe(0);
  closePage(expert);
  closePage(customer);
});

test('a guest with the link waits until a signed-in member lets them in', async () => {
  const { expert, customer, callID, inviteID } = await startSession(platform);
  const guest = await connectClient(platform, { name: 'Robin' });

  guest.emit('callControl:joinCall', { callID });
  await guest.next('callControl:notFoundAnymore');
  guest.act(callID, 'join_request', { inviteID: 'guessed' });
  expect(await guest.next('conference:action-response')).toMatchObject({
    params: { isAllowedToJoin: false },
  });

  guest.emit('scheduling:request-status', { callID, inviteID });
  const { joinInformation } = await guest.next('scheduling:call-information');
  expect(joinInformation).toMatchObject({ canAnswerJoinRequests: true, hasSender: true, hasEnded: false });
  guest.act(callID, 'join_request', { inviteID });
  await customer.until(() => customer.state()!.waitingArea.participants.length === 1);

  customer.act(callID, 'join_response', { isAllowedToJoin: true }, guest.serviceId);
  expert.act(callID, 'join_response', { isAllowedToJoin: false }, guest.serviceId);
  expect(await guest.next('conference:action-response')).toMatchObject({
    params: { isAllowedToJoin: false },
  });

  guest.act(callID, 'join_request', { inviteID });
  await expert.until(() => expert.state()!.waitingArea.participants[0]?.name === 'Robin');
  expert.act(callID, 'join_response', { isAllowedToJoin: true }, guest.serviceId);
  expect(await guest.next('conference:action-response')).toMatchObject({
    name: 'join_response',
    params: { isAllowedToJoin: true, isAnyoneSendingVideo: true },
  });
  await guest.enter(callID);
  await expert.until(() => active(expert).length === 3);
  expect(expert.state()!.waitingArea.participants).toEqual([]);
});

test('who reads that a guest is waiting reads it no longer once they are in, or the call is over', async () => {
  const { expert, customer, callID, inviteID } = await startSession(platform);
  const rest = restOf(platform, await signIn(platform, 'expert'));
  const waiting = async () =>
    (await rest('GET /api/users/me/notifications')).flatMap(({ category, metadata }) =>
      category === 'join_request' && metadata.inquirer?.callID === callID
        ? [metadata.inquirer.user?.name]
        : [],
    );
  const [robin, kim] = [
    await connectClient(platform, { name: 'Robin' }),
    await connectClient(platform, { name: 'Kim' }),
  ];
  for (const guest of [robin, kim]) guest.act(callID, 'join_request', { inviteID });
  await expect.poll(waiting).toEqual(['Robin', 'Kim']);
  expert.act(callID, 'join_response', { isAllowedToJoin: true }, robin.serviceId);
  await robin.next('conference:action-response');
  await robin.enter(callID);
  await expect.poll(waiting).toEqual(['Kim']);
  for (const member of [expert, robin, customer]) member.act(callID, 'hang_up');
  await expect.poll(waiting).toEqual([]);
});

test.each([
  { module: 'whiteboard', body: { message: 'DRAW' } },
  { module: 'cadViewer', body: { message: 'UNDOREDO', messageID: '1' } },
])(
  'a member whose line broke is marked, and is back with what went on in $module meanwhile',
  async (news) => {
    const { expert, customer, callID } = await startSession(platform);
    const lost = loseLine(customer);
    await expert.until(() => member(expert, customer.serviceId)?.isTimedOut);
    const stroke = { callID, method: 'MESSAGE', ...news };
    expert.emit('callControl:broadcastCallMessage', stroke);
    await lost;
    await customer.register('connection:reRegisterConnection');
    customer.act(callID, 'timeout', { isTimedOut: false });
    await expert.until(() => member(expert, customer.serviceId)?.isTimedOut === false);
    expect(await customer.next('callControl:callMessage')).toMatchObject(stroke);
    customer.act(callID, 'request_media_information');
    const { fsConfig } = await customer.next('callControl:callJoined');
    expect(fsConfig).toMatchObject({ hostname: new URL(platform.address).host, excludedCodecs: ['H264'] });
  },
);

test('what is drawn while a line is dead and nobody knows arrives once, in order', async () => {
  const { expert, customer, callID } = await startSession(platform);
  const draw = async (...shapes: string[]) => {
    for (const shape of shapes) {
      const stroke = { callID, method: 'MESSAGE', module: 'whiteboard', body: { shape } } as const;
      expert.emit('callControl:broadcastCallMessage', stroke);
    }
    expert.emit('connection:ping');
    await expert.next('connection:pong');
  };
  const heard = () =>
    customer.heard.flatMap(({ event, payload }) =>
      event === 'callControl:callMessage' ? [(payload as any).body.shape.slice(0, 10)] : [],
    );
  await draw('before');
  await customer.until(() => heard().length === 1);
  // Its events end with a text, too, as every message does that can be told apart later.
  const measureLine = async () => {
    customer.emit('>SPU', { data: 1024 });
    customer.emit('>SPE');
    await customer.next('<SPE');
  };
  await measureLine();
  await draw('between');
  await customer.until(() => heard().length === 2);
  await measureLine();

  const comeBack = loseLineUnnoticed(customer);
  await draw('first', 'second');
  await comeBack();
  await draw('third');
  await customer.register('connection:reRegisterConnection');
  customer.act(callID, 'timeout', { isTimedOut: false });
  await draw('fourth');
  await customer.until(() => heard().includes('fourth'));
  expect(heard()).toEqual(['before', 'between', 'first', 'second', 'third', 'fourth']);

  const comeBackAgain = loseLineUnnoticed(customer);
  const much = 'x'.repeat(2_100_000);
  await draw(`fifth${much}`, `sixth${much}`, `seventh${much}`);
  await comeBackAgain();
  await customer.register('connection:reRegisterConnection');
  await customer.until(() => heard().includes('seventhxxx'));
  expect(heard().slice(6)).toEqual(['sixthxxxxx', 'seventhxxx']);
});

test('a video that began while a member had no line tells them how long ago', async () => {
  const { expert, customer, callID } = await startSession(platform);
  const comeBack = loseLineUnnoticed(customer);
  expert.emit('videosession:syncMessage', { method: 'SYNC', callID, data: { timestamp: 12, state: 'play' } });
  expert.emit('connection:ping');
  await expert.next('connection:pong');
  const now = performance.now.bind(performance);
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + 5000);
  onTestFinished(() => clock.mockRestore());
  await comeBack();
  await customer.register('connection:reRegisterConnection');
  const { data } = await customer.next('videosession:syncMessage');
  expect(data).toMatchObject({ timestamp: 12, late: expect.toSatisfy((late: number) => late >= 5000) });
});

test('a member who stays away leaves the call, and may still return to it; the others hear of both', async () => {
  const { expert, customer, callID } = await startSession(platform);
  await loseLine(customer);
  await expert.until(() => active(expert).length === 1);
  const goodbye = {
    from: { id: customer.serviceId },
    method: 'BYE',
    body: { participants: [{ id: EXPERT }] },
  };
  // Before it the expert may still hear who leaves a call of an earlier test.
  await vi.waitFor(
    async () => expect(await expert.next('callControl:callMessage')).toMatchObject(goodbye),
    5000,
  );
  await customer.register('connection:reRegisterConnection');
  customer.act(callID, 'timeout', { isTimedOut: false });
  await expert.until(() => member(expert, customer.serviceId));
  expert.heard.length = 0;
  customer.act(callID, 'request_media_information');
  expect((await expert.next('callControl:userJoined')).participants).toHaveLength(2);
});

test('who comes back without a word for the call has left it, and can be called again', async () => {
  const { expert, customer } = await startSession(platform);
  await loseLineUnnoticed(customer)();
  await customer.register('connection:reRegisterConnection');
  await expert.until(() => active(expert).length === 1);
  closePage(expert);

  const colleague = await connectClient(platform, { token: await signIn(platform, 'expert') });
  const { serviceId, password } = await customer.serviceInformation();
  colleague.emit('callControl:establishServiceSession', { serviceId, password, callerRole: 'receiver' });
  await colleague.next('callControl:serviceSessionRequested');
});

test('a goodbye that arrives late over the old line throws nobody out who is back', async () => {
  // With little patience, a busy machine would give the next page up before it has read that it joins.
  const patient = await startPlatform();
  onTestFinished(() => patient.close());
  const { expert, customer, callID } = await startSession(patient);
  const { serviceId, serviceToken } = customer;
  const next = await connectClient(patient);
  // As pages of one browser they have one number.
  next.socket.emit('connection:registerConnection', { serviceId, serviceToken });
  next.socket.emit('callControl:joinCall', { callID, serviceToken });
  await next.next('callControl:callJoined');

  customer.act(callID, 'hang_up');
  customer.emit('callControl:callMessage', { callID, method: 'BYE', module: 'conference', body: {} });
  customer.emit('connection:ping');
  await customer.next('connection:pong');
  expert.act(callID, 'hand', { raise: true });
  await expert.until(() => member(expert, EXPERT)?.live.metadata.hand);
  expect(member(expert, serviceId)).toBeDefined();
});

test('who loads the page twice in a row has the whole time again to come back into the call', async () => {
  const patient = await startPlatform();
  onTestFinished(() => {
    vi.useRealTimers();
    return patient.close();
  });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { expert, customer } = await startSession(patient);
  const { serviceId, serviceToken } = customer;
  for (const page of [await connectClient(patient), await connectClient(patient)]) {
    page.socket.emit('connection:registerConnection', { serviceId, serviceToken });
    await page.next('connection:registered');
    vi.advanceTimersByTime(2000);
  }
  expert.emit('connection:ping');
  await expert.next('connection:pong');
  expect(member(expert, serviceId)).toBeDefined();
  vi.advanceTimersByTime(1000);
  await expert.until(() => !member(expert, serviceId));
});

test('a member is kept for a minute and a half without a line', async ({ onTestFinished }) => {
  const patient = await startPlatform();
  onTestFinished(() => {
    vi.useRealTimers();
    return patient.close();
  });
  const { expert, customer, callID } = await startSession(patient);
  await expert.until(() => member(expert, customer.serviceId));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  customer.socket.io.reconnection(false);
  void loseLine(customer);
  await expert.until(() => member(expert, customer.serviceId)?.isTimedOut);

  vi.advanceTimersByTime(89_000);
  // What the server did meanwhile arrives before its answer to this.
  expert.act(callID, 'mute_session', { type: 'audio' });
  await expert.until(() => member(expert, EXPERT)?.live.audio.muted);
  expect(active(expert)).toHaveLength(2);
  vi.advanceTimersByTime(1000);
  await expert.until(() => active(expert).length === 1);
});

test('closing the page leaves the call at once; the last one out ends it', async () => {
  const { expert, customer, callID, inviteID } = await startSession(platform);
  const guest = await connectClient(platform);
  guest.emit('scheduling:request-status', { callID, inviteID });
  await guest.next('scheduling:call-information');

  closePage(customer);
  await expert.until(() => active(expert).length === 1);
  expect(expert.state()!.absentArea.participants).toMatchObject([
    { id: customer.serviceId, isTimedOut: false },
  ]);

  expert.emit('callControl:callMessage', { callID, method: 'BYE', module: 'conference', body: {} });
  expect(await guest.next('scheduling:call-ended')).toEqual({ callID });
  const { data } = await request(platform, `/api/callControl-scheduling/invitation/${callID}/${inviteID}`);
  expect(data).toMatchObject({ type: 'base', isActive: false, joinInformation: { hasEnded: true } });
});

test('a restart ends the running call with a word and keeps everybody known', async () => {
  const { expert, customer, callID } = await startSession(platform);
  const stopped = platform.restart();
  await expert.next('callControl:notFoundAnymore');
  expect(expert.state()!.hasEnded).toBe(true);
  await stopped;

  await customer.until(() => customer.socket.connected);
  expect(await customer.register()).toMatchObject({ serviceId: customer.serviceId });
  customer.act(callID, 'request_media_information');
  await customer.next('callControl:notFoundAnymore');
  customer.emit('conference:request-state-complete', { callID });
  await customer.until(() => customer.state()!.hasEnded);
});

test('members get the messages of the others, from who really sent them', async () => {
  const { expert, customer, callID } = await startSession(platform);
  const stranger = await connectClient(platform);
  const message = { callID, method: 'MESSAGE', module: 'conference' };
  stranger.emit('callControl:callMessage', { ...message, body: 'from outside' });
  customer.emit('callControl:broadcastCallMessage', { ...message, module: {}, body: 'of no module' });
  customer.emit('callControl:broadcastCallMessage', { ...message, body: 'hello' });
  expect(await expert.next('callControl:callMessage')).toEqual({
    ...message,
    body: 'hello',
    from: { id: customer.serviceId, name: 'Kim' },
  });
});

test('a later client takes over from an earlier one; signing out throws out nobody who signs in there next', async () => {
  const token = await signIn(platform, 'expert');
  const first = await connectClient(platform, { token });
  const second = await connectClient(platform, { token });
  await first.next('connection:otherInstanceLoggedIn');

  await request(platform, '/auth/local/logout', { token, body: {} });
  await second.next('connection:reset');
  const { serviceId, serviceToken } = second;
  // It waited for the line.
  second.emit('callControl:establishServiceSession', {});
  const next = { serviceId, serviceToken, token: await signIn(platform, 'lead') };
  second.socket.emit('connection:reRegisterConnection', next);
  await second.next('connection:registered');
  expect(second.heard.map(({ event }) => event)).not.toContain('connection:logout');
  second.emit('connection:reRegisterConnection', { serviceId });
  await second.next('connection:logout');
});

test('a page that went keeps nobody from the next one, however late its registration is read', async ({
  onTestFinished,
}) => {
  onTestFinished(() => void vi.useRealTimers());
  const token = await signIn(platform, 'expert');
  const page = await connectClient(platform, { token });
  // Somebody sets the clock right meanwhile.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - HOUR });
  const next = await connectClient(platform, { token });
  const { serviceId, serviceToken } = page;
  // As pages of one browser they have one number.
  next.socket.emit('connection:registerConnection', { serviceId, serviceToken, token });
  await next.next('connection:registered');
  await page.next('connection:otherInstanceLoggedIn');

  page.emit('connection:reRegisterConnection', { serviceId });
  await page.next('connection:otherInstanceLoggedIn');
  next.emit('connection:ping');
  await next.next('connection:pong');
  expect(next.heard.map(({ event }) => event)).not.toContain('connection:otherInstanceLoggedIn');
});

test('the speed test measures the upload and sends as much back', async () => {
  const client = await connectClient(platform);
  client.emit('connection:ping');
  await client.next('connection:pong');
  client.emit('>SPU', { data: 10 * 1024 });
  for (let chunk = 0; chunk < 10; chunk++) client.emit('>SPB', { data: 'B'.repeat(1023) });
  client.emit('>SPE');
  expect(await client.next('>SPD')).toBeTypeOf('number');
  await client.next('<SPE');
  expect(client.heard.filter(({ event }) => event === '<SPB')).toHaveLength(10);
});

test('the log names who really sent a line', async () => {
  const client = await connectClient(platform);
  client.emit('development:log', { body: { from: EXPERT, lines: ['hello'] } });
  const log = await vi.waitFor(() => readFile(join(platform.folder, 'clients.log'), 'utf8'));
  expect(JSON.parse(log)).toEqual({ from: client.serviceId, lines: ['hello'] });
});

test('an administrator sees a running call and ends it for everybody', async () => {
  const { expert, customer, callID } = await startSession(platform);
  const as = async (name: string, path: string, method = 'GET') =>
    request(platform, `/api/callControl/${path}`, { token: await signIn(platform, name), method });
  expect((await as('expert', callID, 'DELETE')).status).toBe(403);
  expect((await as('lead', 'activeCalls')).data).toMatchObject({
    [callID]: { participants: [{ id: EXPERT }, { id: customer.serviceId }] },
  });
  expect((await as('lead', callID, 'DELETE')).status).toBe(200);
  for (const client of [expert, customer]) {
    expect(await client.next('callControl:terminateCall')).toEqual({ callID });
  }
  expect((await as('lead', 'activeCalls')).data).not.toHaveProperty(callID);
});
