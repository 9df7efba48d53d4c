import { afterEach, expect, onTestFinished, test, vi } from 'vitest';

import type { CalledAgain, ServiceSessionError } from '../../../src/protocol/calls.ts';
import type { Settings } from '../../core/platform.ts';
import { MINUTE } from '../../core/time.ts';
import {
  closePage,
  connectClient,
  restOf,
  signIn,
  startPlatform,
  startSession,
  type TestClient,
  type TestPlatform,
} from '../../testing.ts';

vi.setConfig({ testTimeout: 30_000 });

let platform: TestPlatform;
afterEach(() => platform.close());

const start = async (settings?: Partial<Settings>) => void (platform = await startPlatform(settings));
const party = (name: string) => ({ id: `${name}@example.com` });
const come = async (name: string) => connectClient(platform, { token: await signIn(platform, name) });
const people = (client: TestClient) => client.state()?.activeArea.participants.map(({ id }) => id) ?? [];

/** The expert has rung the technician, and both are in the call. */
async function startCall() {
  const [expert, technician] = await Promise.all([come('expert'), come('technician')]);
  expert.emit('callControl:CALLINVITE', { to: party('technician') });
  await technician.next('callControl:CALLINVITE');
  technician.emit('callControl:ACCEPTCALL', { to: party('expert') });
  const { callID, defaultInvitationID } = await expert.next('callControl:callJoined');
  await technician.next('callControl:callJoined');
  for (const member of [expert, technician]) await member.enter(callID);
  await technician.until(() => people(technician).length === 2);
  return { expert, technician, callID, defaultInvitationID };
}

/** What was sent before has been dealt with. */
async function settle(client: TestClient) {
  client.emit('connection:ping');
  await client.next('connection:pong');
}

const signalsOf = ({ heard }: TestClient) =>
  heard.map(({ event }) => event).filter((event) => event.startsWith('callControl:'));

/** Says goodbye as the shell does when it ends a call. */
const sayGoodbye = (client: TestClient, callID: string) =>
  client.emit('callControl:callMessage', { callID, method: 'BYE', module: 'conference', body: {} });

test('whoever has hung up rings the other, whose deserted call goes on until they accept', async () => {
  await start();
  const { expert, technician, callID } = await startCall();
  sayGoodbye(expert, callID);
  expert.emit('callControl:CALLINVITE', { to: party('technician') });
  expect(await technician.next('callControl:CALLINVITE')).toMatchObject({ from: party('expert') });
  expect(people(technician)).toEqual([party('technician').id]);
  sayGoodbye(technician, callID);
  technician.emit('callControl:ACCEPTCALL', { to: party('expert') });
  expect((await expert.next('callControl:callJoined')).callID).not.toBe(callID);
});

test('a hang-up that meets the accept ends the call for both', async () => {
  await start();
  const { expert, technician, callID } = await startCall();
  expert.emit('callControl:CALLCANCEL', { to: party('technician') });
  expect(await technician.next('callControl:terminateCall')).toEqual({ callID });
});

test('who rings somebody in a group call, and hangs up at once, leaves it open for the others', async () => {
  await start();
  const [expert, technician] = await Promise.all([come('expert'), come('technician')]);
  const invitations = ['technician', 'company'].map((id) => ({
    type: 'contacts' as const,
    value: { _id: id, name: '', email: '' },
  }));
  const callData = { title: '', description: '', tags: [], invitations };
  const { callID, defaultInvitationID } = await restOf(platform, expert.token)('POST /api/v1/calls', {
    query: {},
    body: { participants: [], obj: true, callData },
  });
  await expert.join(callID, defaultInvitationID);
  technician.emit('callControl:CALLINVITE', { to: party('expert') });
  technician.emit('callControl:CALLCANCEL', { to: party('expert') });
  await settle(technician);
  await settle(expert);
  expect(signalsOf(expert)).not.toContain('callControl:terminateCall');
});

test('whose line stayed away for long comes back into the call, though somebody has rung the other meanwhile', async () => {
  await start({ patience: 900 });
  const { expert, technician, callID } = await startCall();
  const third = await come('company');
  technician.socket.disconnect();
  await expert.until(() => people(expert).length === 1);
  third.emit('callControl:CALLINVITE', { to: party('expert') });
  await expert.next('callControl:CALLINVITE');
  technician.socket.connect();
  await technician.register('connection:reRegisterConnection');
  technician.act(callID, 'request_media_information');
  expect(await technician.next('callControl:callJoined')).toMatchObject({ callID });
});

test('whoever lost the line rings the other, and is back without a word', async () => {
  await start();
  const { expert, technician, callID } = await startCall();
  technician.socket.disconnect();
  await expert.until(() => expert.state()?.activeArea.participants.some(({ isTimedOut }) => isTimedOut));
  const fresh = await come('technician');
  fresh.emit('callControl:CALLINVITE', { to: party('expert') });
  expect(await fresh.next('callControl:ACCEPTCALL')).toMatchObject({ from: party('expert') });
  expect(await fresh.next('callControl:callJoined')).toMatchObject({ callID });
  await fresh.enter(callID);
  expect(signalsOf(expert)).not.toContain('callControl:CALLINVITE');
});

test('whose phone went off in a call is rung back into it as soon as it is on again', async () => {
  await start({ patience: 30_000 });
  const { expert, technician, callID } = await startCall();
  technician.socket.disconnect();
  await expert.until(() => expert.state()?.activeArea.participants.some(({ isTimedOut }) => isTimedOut));
  const fresh = await come('technician');
  const { from, body } = await fresh.next('callControl:MULTIPOINTCALLINVITE');
  expect({ from, body }).toMatchObject({ from: party('expert'), body: { callID } });
  const absent = () => expert.state()?.absentArea.participants[0];
  await expert.until(() => absent()?.calledAgain === 'ringing');
  fresh.emit('callControl:DECLINEMULTIPOINTCALL', { to: from });
  // The other sees it, and can call again.
  await expert.until(() => absent()?.calledAgain === 'declined');
});

test('two who ring each other at the same moment are connected, and nobody rings who is there already', async () => {
  await start();
  const [expert, technician] = await Promise.all([come('expert'), come('technician')]);
  expert.emit('callControl:CALLINVITE', { to: party('technician') });
  await technician.next('callControl:CALLINVITE');
  technician.emit('callControl:CALLINVITE', { to: party('expert') });
  technician.emit('callControl:BUSY', { to: party('expert') });
  const { callID } = await expert.next('callControl:callJoined');
  expect(await technician.next('callControl:callJoined')).toMatchObject({ callID });
  expect(expert.heard.map(({ event }) => event)).not.toContain('callControl:BUSY');

  for (const member of [expert, technician]) await member.enter(callID);
  expert.heard.length = 0;
  expert.emit('callControl:MULTIPOINTCALLINVITE', { to: party('technician'), body: { callID } });
  expect(await expert.next('callControl:userJoined')).toMatchObject(party('technician'));
});

test('who was removed does not get back in by ringing', async () => {
  await start();
  const { expert, technician, callID } = await startCall();
  expert.act(callID, 'kick', { ids: [party('technician').id] }, [party('technician').id]);
  await expert.until(() => people(expert).length === 1);
  technician.emit('callControl:CALLINVITE', { to: party('expert') });
  await expert.next('callControl:CALLINVITE');
  expect(people(expert)).toEqual([party('expert').id]);
});

test('number and password lead an expert who lost the line back into the running session, with the notes that are new', async () => {
  await start();
  const { expert, customer, callID, inviteID } = await startSession(platform);
  // The customer has been away, too, and has had another password for ten minutes.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 10 * MINUTE });
  onTestFinished(() => void vi.useRealTimers());
  customer.act(callID, 'hang_up');
  await expert.until(() => people(expert).length === 1);
  vi.useRealTimers();
  const isBack = customer.join(callID, inviteID);
  await expert.until(() => expert.state()?.waitingArea.participants.length);
  expert.act(callID, 'join_response', { isAllowedToJoin: true }, customer.serviceId);
  await isBack;
  expert.socket.disconnect();
  await customer.until(() => customer.state()?.activeArea.participants.some(({ isTimedOut }) => isTimedOut));
  const fresh = await come('expert');
  customer.heard.length = 0;
  const { serviceId, password } = customer;
  const callInformation = { title: 'Pump', description: '', tags: [] };
  fresh.emit('callControl:establishServiceSession', { serviceId, password, callInformation });
  expect(await fresh.next('callControl:serviceSessionRequested')).toMatchObject({ callID });
  await customer.until(() => customer.state()?.information.title === 'Pump');
  expect(signalsOf(customer)).toEqual([]);
});

test('an expert who has hung up and enters the same number again rings the customer, who decides', async () => {
  await start();
  const { expert, customer, callID } = await startSession(platform);
  sayGoodbye(expert, callID);
  await customer.until(() => people(customer).length === 1);
  for (const { heard } of [expert, customer]) heard.length = 0;
  const { serviceId, password } = customer;
  expert.emit('callControl:establishServiceSession', { serviceId, password });
  expect(await customer.next('callControl:CALLINVITE')).toMatchObject({ from: party('expert') });
  expect(signalsOf(expert)).toEqual([]);
  sayGoodbye(customer, callID);
  customer.emit('callControl:ACCEPTCALL', { to: party('expert') });
  const session = await expert.next('callControl:serviceSessionRequested');
  expect(await customer.next('callControl:serviceSessionRequested')).toEqual(session);
  expect(session.callID).not.toBe(callID);
});

/** The expert has entered the number and the password of a session that is over, and the customer is rung. */
async function ringBySameNumber(account: string, settings?: Partial<Settings>) {
  await start(settings);
  const { expert, customer, callID } = await startSession(
    platform,
    account && (await signIn(platform, account)),
  );
  sayGoodbye(expert, callID);
  sayGoodbye(customer, callID);
  await customer.next('connection:refreshServiceInformation');
  const { serviceId, password } = customer;
  expert.emit('callControl:establishServiceSession', { serviceId, password });
  await customer.next('callControl:CALLINVITE');
  for (const { heard } of [expert, customer]) heard.length = 0;
  return { expert, customer };
}

async function renewLine(client: TestClient) {
  client.socket.disconnect().connect();
  await client.register('connection:reRegisterConnection');
}

test.each([
  ['a guest', ''],
  ['a colleague', 'technician'],
])(
  'when the same number rings %s again, both get into the session, whatever lines they have had meanwhile',
  async (_, account) => {
    const { expert, customer } = await ringBySameNumber(account);
    await renewLine(customer);
    await customer.next('callControl:CALLINVITE');
    await renewLine(expert);
    // The clients of colleagues end the ringing themselves when the caller's line is lost.
    await customer.next('callControl:CALLINVITE');
    expect(signalsOf(customer)).toEqual([]);
    customer.emit('callControl:ACCEPTCALL', { to: party('expert') });
    const session = await expert.next('callControl:serviceSessionRequested');
    expect(await customer.next('callControl:serviceSessionRequested')).toEqual(session);
  },
);

test('an expert who is away when the customer accepts is led into the session; one who stays away ends the ringing', async () => {
  const { expert, customer } = await ringBySameNumber('', { patience: 9000 });
  expert.socket.disconnect();
  customer.emit('callControl:ACCEPTCALL', { to: party('expert') });
  const { callID } = await customer.next('callControl:serviceSessionRequested');
  expert.socket.connect();
  await expert.register('connection:reRegisterConnection');
  expect(await expert.next('callControl:serviceSessionRequested')).toMatchObject({ callID });

  await platform.close();
  const next = await ringBySameNumber('', { patience: 9000 });
  next.expert.socket.disconnect();
  expect(await next.customer.next('callControl:CALLCANCEL')).toMatchObject({ from: party('expert') });
});

test('an expert whose line breaks twice in a row has the whole time again before the ringing ends', async () => {
  const { expert, customer } = await ringBySameNumber('');
  const colleague = await come('technician');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const loseLine = async () => {
    expert.socket.disconnect();
    await colleague.next('connection:userDisconnected');
  };
  await loseLine();
  expert.socket.connect();
  await expert.register('connection:reRegisterConnection');
  await customer.next('callControl:CALLINVITE');
  vi.advanceTimersByTime(4000);
  await loseLine();
  vi.advanceTimersByTime(4000);
  await settle(customer);
  expect(signalsOf(customer)).toEqual([]);
  vi.advanceTimersByTime(1000);
  await customer.next('callControl:CALLCANCEL');
});

test('an expert who is away when the customer declines hears of it when they are back', async () => {
  const { expert, customer } = await ringBySameNumber('', { patience: 9000 });
  expert.socket.disconnect();
  customer.emit('callControl:DECLINECALL', { to: party('expert') });
  await settle(customer);
  expert.socket.connect();
  await expert.register('connection:reRegisterConnection');
  expect(await expert.next('callControl:ActionNotPermitted')).toEqual({ answer: 'declined' });
});

test('an expert who takes another call while the customer is rung ends the ringing, and only then reads so', async () => {
  const { expert, customer } = await ringBySameNumber('');
  const cora = await come('company');
  cora.emit('callControl:CALLINVITE', { to: party('expert') });
  await expert.next('callControl:CALLINVITE');
  expert.emit('callControl:ACCEPTCALL', { to: party('company') });
  await customer.next('callControl:CALLCANCEL');
  await settle(expert);
  // A refusal that comes first would count for the call that begins.
  expect(signalsOf(expert)).toEqual(['callControl:callJoined', 'callControl:ActionNotPermitted']);
});

test('an expert who enters another number has given up the first customer, and reads what becomes of the second', async () => {
  const { expert, customer } = await ringBySameNumber('');
  const second = await come('technician');
  const body = { pushToken: 'token', pushType: 'FCM', device: 'phone' };
  await restOf(platform, second.token)('PUT /api/users/me/pushInfo', { body });
  second.socket.disconnect();
  await expert.next('connection:userDisconnected');
  const { serviceId, password } = second;
  expert.emit('callControl:establishServiceSession', { serviceId, password });
  await expert.next('callControl:PUSHCALLSTART');
  customer.emit('callControl:DECLINECALL', { to: party('expert') });
  await settle(customer);
  await settle(expert);
  expect(signalsOf(customer)).toEqual(['callControl:CALLCANCEL']);
  expect(signalsOf(expert)).toEqual([]);
});

test('an expert who rings a colleague meanwhile hears that the customer is busy', async () => {
  const { expert, customer } = await ringBySameNumber('');
  const cora = await come('company');
  expert.emit('callControl:CALLINVITE', { to: party('company') });
  await cora.next('callControl:CALLINVITE');
  customer.emit('callControl:BUSY', { to: party('expert') });
  expect(await expert.next('callControl:userIsBusy')).toEqual({ answer: 'busy' });
  await settle(expert);
  expect(signalsOf(expert)).toEqual([]);
});

test('a phone whose push address is new since the number was told is woken, and rings', async () => {
  const { expert, customer } = await ringBySameNumber('technician');
  const body = { pushToken: 'token', pushType: 'FCM', device: 'phone' };
  await restOf(platform, customer.token)('PUT /api/users/me/pushInfo', { body });
  customer.socket.disconnect();
  await expert.next('callControl:PUSHCALLSTART');
  customer.socket.connect();
  await customer.register('connection:reRegisterConnection');
  await customer.next('callControl:CALLINVITE');
});

test('whoever rings the expert who enters their number gets into the session, and is not called busy', async () => {
  await start();
  const [expert, technician] = await Promise.all([come('expert'), come('technician')]);
  technician.emit('callControl:CALLINVITE', { to: party('expert') });
  await expert.next('callControl:CALLINVITE');
  const { serviceId, password } = technician;
  expert.emit('callControl:establishServiceSession', { serviceId, password });
  await technician.next('callControl:serviceSessionRequested');
  // The expert's client stops ringing as it enters the session.
  expert.emit('callControl:BUSY', { to: party('technician') });
  await settle(expert);
  await settle(technician);
  expect(signalsOf(technician)).toEqual([]);
});

test('the number that was read out from a phone calls it also when it is locked', async () => {
  await start();
  const [expert, technician] = await Promise.all([come('expert'), come('technician')]);
  const body = { pushToken: 'token', pushType: 'FCM', device: 'phone' };
  await restOf(platform, technician.token)('PUT /api/users/me/pushInfo', { body });
  technician.socket.disconnect();
  await expert.next('connection:userDisconnected');
  const { serviceId, password } = technician;
  expert.emit('callControl:establishServiceSession', { serviceId, password });
  await expert.next('callControl:PUSHCALLSTART');
  technician.socket.connect();
  await technician.register('connection:reRegisterConnection');
  await technician.next('callControl:CALLINVITE');

  // Somebody in a hurry enters it again. The phone stops ringing as it enters the session.
  expert.emit('callControl:establishServiceSession', { serviceId, password });
  await technician.next('callControl:serviceSessionRequested');
  technician.emit('callControl:BUSY', { to: party('expert') });
  await settle(technician);
  await settle(expert);
  expect(signalsOf(expert)).not.toContain('callControl:userIsBusy');
});

test.each([
  [
    'declines',
    ['ActionNotPermitted', 'declined'],
    (customer) => customer.emit('callControl:DECLINECALL', { to: party('expert') }),
  ],
  [
    'is in another call',
    ['userIsBusy', 'busy'],
    (customer) => customer.emit('callControl:BUSY', { to: party('expert') }),
  ],
  ['is out of reach', ['ActionNotPermitted', 'unreachable'], (customer) => customer.socket.disconnect()],
] satisfies [string, [ServiceSessionError, CalledAgain], (customer: TestClient) => void][])(
  'an expert who enters the same number again reads what is true when the customer %s',
  async (_, [event, answer], act) => {
    const { expert, customer } = await ringBySameNumber('', { patience: 900 });
    act(customer);
    expect(await expert.next(`callControl:${event}`)).toEqual({ answer });
    await settle(expert);
    expect(signalsOf(expert)).toEqual([]);
  },
);

test('a customer who is called by number and was out of reach meanwhile is rung only while the expert waits', async () => {
  await start();
  const { expert, customer, callID } = await startSession(platform, await signIn(platform, 'technician'));
  sayGoodbye(expert, callID);
  sayGoodbye(customer, callID);
  await customer.next('connection:refreshServiceInformation');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  /** In steps: after a longer silence the lines would count as dead. */
  const pass = async (seconds: number) => {
    for (let second = 0; second < seconds; second += 4) {
      vi.advanceTimersByTime(4000);
      await Promise.all([settle(expert), settle(customer)]);
    }
  };
  const { serviceId, password } = customer;
  expert.emit('callControl:establishServiceSession', { serviceId, password });
  await customer.next('callControl:CALLINVITE');
  await pass(12);
  customer.socket.disconnect();
  await expert.next('connection:userDisconnected');
  customer.socket.connect();
  await customer.register('connection:reRegisterConnection');
  await customer.next('callControl:CALLINVITE');
  await pass(16);
  expect(signalsOf(expert)).toContain('callControl:ActionNotPermitted');
});

test('the news of a session reaches the expert, too, whose line was dying', async () => {
  await start();
  const [expert, customer] = await Promise.all([come('expert'), connectClient(platform)]);
  const { serviceId, password } = customer;
  expert.emit('callControl:establishServiceSession', { serviceId, password });
  const { callID } = await customer.next('callControl:serviceSessionRequested');
  await expert.next('callControl:serviceSessionRequested');
  expert.socket.disconnect().connect();
  await expert.register('connection:reRegisterConnection');
  const again = await expert.next('callControl:serviceSessionRequested');
  expect(again).toMatchObject({ callID, isRepeated: true });
});

async function endOf(client: TestClient, callID: string) {
  const { endDate } = await restOf(platform, client.token)('GET /api/callControl/:callID', { callID });
  return endDate;
}

test('a call ends when somebody stays alone in it; whatever is done there begins the time anew', async () => {
  await start({ longestAlone: 10_000 });
  const { expert, technician, callID } = await startCall();
  const isCutOff = () => expert.state()?.activeArea.participants.some(({ isTimedOut }) => isTimedOut);
  const calledAgain = () => expert.state()?.absentArea.participants[0]?.calledAgain;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());

  technician.socket.disconnect();
  await expert.until(isCutOff);
  vi.advanceTimersByTime(15_000);
  technician.socket.connect();
  await technician.register('connection:reRegisterConnection');
  technician.act(callID, 'timeout', { isTimedOut: false });
  await expert.until(() => !isCutOff());

  technician.act(callID, 'hang_up');
  await expert.until(() => people(expert).length === 1);
  vi.advanceTimersByTime(9000);
  expert.act(callID, 'reinvite', party('technician'));
  await technician.next('callControl:MULTIPOINTCALLINVITE');
  await expert.until(() => calledAgain() === 'ringing');
  vi.advanceTimersByTime(9000);
  technician.emit('callControl:DECLINEMULTIPOINTCALL', { to: party('expert') });
  await expert.until(() => calledAgain() === 'declined');
  vi.advanceTimersByTime(9000);
  expect(expert.state()?.hasEnded).toBe(false);
  vi.advanceTimersByTime(1000);
  await expert.next('callControl:notFoundAnymore');
  expect(await endOf(expert, callID)).toBeTruthy();
});

test('a call ends at once when nobody is left whom the server can reach', async () => {
  await start();
  const { expert, technician, callID } = await startCall();
  technician.socket.disconnect();
  await expert.until(() => expert.state()?.activeArea.participants.some(({ isTimedOut }) => isTimedOut));
  expert.act(callID, 'hang_up');
  await settle(expert);
  technician.socket.connect();
  await technician.register('connection:reRegisterConnection');
  technician.emit('callControl:callInformation', { callID });
  expect(await technician.next('callControl:callInformation')).toMatchObject({ resultStatus: 'ended' });
  expect(await endOf(expert, callID)).toBeTruthy();
});

test('whose line is lost in a call goes on with another device, also after its page was loaded anew', async () => {
  await start();
  const { expert: laptop, technician, callID } = await startCall();
  laptop.socket.disconnect();
  await technician.until(() => technician.state()?.activeArea.participants.some((one) => one.isTimedOut));
  closePage(await come('expert'));
  const phone = await come('expert');
  phone.emit('callControl:CALLINVITE', { to: party('technician') });
  expect(await phone.next('callControl:callJoined')).toMatchObject({ callID });
});

test('a device that merely comes back on line leaves the other one its call; a start takes over', async () => {
  await start();
  const laptop = await come('expert');
  laptop.socket.disconnect();
  const { expert: phone, technician, callID } = await startCall();
  laptop.socket.connect();
  const { serviceId } = laptop;
  laptop.emit('connection:reRegisterConnection', { serviceId, isReturning: true });
  await laptop.next('connection:otherInstanceLoggedIn');
  // What its page says as it goes is not said by the phone.
  laptop.act(callID, 'hang_up');
  laptop.emit('callControl:callMessage', { callID, method: 'BYE', module: 'conference', body: {} });
  await settle(laptop);
  expect(phone.heard.map(({ event }) => event)).not.toContain('connection:otherInstanceLoggedIn');
  phone.act(callID, 'hand', { raise: true });
  await technician.until(() =>
    technician.state()?.activeArea.participants.some(({ live }) => live.metadata.hand),
  );

  await laptop.register();
  await phone.next('connection:otherInstanceLoggedIn');
});
