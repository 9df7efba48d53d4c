import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import {
  connectClient,
  request,
  startPlatform,
  startSession,
  type TestClient,
  type TestPlatform,
} from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;
let expert: TestClient;
let customer: TestClient;
let callID: string;
let inviteID: string;

beforeEach(async () => {
  platform = await startPlatform();
  ({ expert, customer, callID, inviteID } = await startSession(platform));
  await expert.until(() => listed().length === 2);
});

afterEach(() => {
  vi.useRealTimers();
  return platform.close();
});

const listed = () => expert.state()!.activeArea.participants.map(({ name }) => name);
const waiting = () => expert.state()!.waitingArea.participants.map(({ name }) => name);

/** The platform has dealt with all that these clients sent, and they have heard what came of it. */
async function settle(...clients: TestClient[]) {
  for (const client of clients) {
    client.emit('connection:ping');
    await client.next('connection:pong');
  }
}

async function knock(guest: TestClient) {
  guest.act(callID, 'join_request', { inviteID });
  await settle(guest, expert);
}

async function admittedGuest() {
  const guest = await connectClient(platform, { name: 'Robin' });
  await knock(guest);
  expert.act(callID, 'join_response', { isAllowedToJoin: true }, guest.serviceId);
  await guest.next('conference:action-response');
  return guest;
}

/** The rooms that the media server would open to the accounts that were made from now on. */
function watchRooms() {
  const accounts = new Map<string, string[]>();
  vi.spyOn(platform.media, 'addAccount').mockImplementation(({ username, rooms }) => {
    accounts.set(username, rooms);
  });
  vi.spyOn(platform.media, 'removeAccount').mockImplementation((username) => accounts.delete(username));
  return () => [...accounts.values()].flat();
}

test('a waiting guest can neither let himself in nor touch the call', async () => {
  const guest = await connectClient(platform, { name: 'Robin' });
  await knock(guest);
  const before = expert.state();
  for (const destination of ['me', 'all', guest.serviceId]) {
    guest.act(callID, 'join_response', { isAllowedToJoin: true }, destination);
    guest.act(callID, 'join_auto_allow', { isAllowedToAutoJoin: true }, destination);
    guest.act(callID, 'unmute_session', { type: 'video', content: 'camera' }, destination);
    guest.act(callID, 'join', {}, destination);
  }
  guest.act(callID, 'request_media_information');
  await settle(guest, expert);
  expect(expert.state()).toEqual(before);
  expect(guest.heard.map(({ event }) => event)).toEqual(['client:config', 'callControl:notFoundAnymore']);
});

test('rooms and messages are open to a guest only while the list shows him', async () => {
  const rooms = watchRooms();
  const guest = await admittedGuest();
  const message = { callID, method: 'MESSAGE', module: 'whiteboard', body: 'secret' };
  guest.act(callID, 'request_media_information');
  await guest.next('callControl:callJoined');
  guest.emit('callControl:callMessage', message);
  customer.emit('callControl:broadcastCallMessage', message);
  await settle(guest, customer, guest, customer);
  expect(rooms()).toEqual([]);
  expect([...guest.heard, ...customer.heard].map(({ event }) => event)).not.toContain(
    'callControl:callMessage',
  );

  await guest.enter(callID);
  expect(rooms()).toEqual(Object.values(expert.state()!.sip.rooms).map(String));
  guest.act(callID, 'hang_up');
  await settle(guest);
  expect(rooms()).toEqual([]);
});

test('a guest who hung up has to wait again; the others still hear his goodbye', async () => {
  const guest = await admittedGuest();
  await guest.enter(callID);
  guest.act(callID, 'hang_up');
  guest.emit('callControl:callMessage', { callID, method: 'BYE', module: 'conference', body: {} });
  expect(await expert.next('callControl:callMessage')).toMatchObject({ method: 'BYE' });
  expect(expert.state()!.absentArea.participants).toMatchObject([{ name: 'Robin' }]);

  guest.act(callID, 'timeout', { isTimedOut: false });
  guest.act(callID, 'join');
  guest.act(callID, 'request_media_information');
  await knock(guest);
  expect([listed(), waiting()]).toEqual([['Erik Expert', 'Kim'], ['Robin']]);
  await guest.next('callControl:notFoundAnymore');
});

test.each([
  ['callControl:callMessage', { module: 'whiteboard', body: { data: { image: 'x' } } }],
  ['callControl:broadcastCallMessage', { module: 'whiteboard', body: { data: { image: 'x' } } }],
  [
    'callControl:callMessage',
    { module: 'cadViewer', method: 'MESSAGE', body: { message: 'JOINEDAFTERVIEWERSTARTED' } },
  ],
  ['pdfviewer:syncMessage', { data: { url: '/x.pdf' } }],
  ['videosession:syncMessage', { data: { url: '/x.mp4' } }],
  ['pdfviewer:syncMessage', { method: 'BYE' }],
] as const)(
  'whoever may open or close nothing for the others can’t do it by %s either',
  async (event, message) => {
    const invite = () => customer.emit(event, { method: 'INVITE', ...message, callID });
    const heard = () => expert.heard.some(({ event }) => event.endsWith('Message'));
    invite();
    await expert.until(heard);
    expert.heard.length = 0;

    expert.act(callID, 'moderate_participant_role', { role: 'restricted' }, customer.serviceId);
    await settle(expert, customer);
    invite();
    await settle(customer, expert);
    expect(heard()).toBe(false);
  },
);

test('a guest keeps the name under which he was let in', async () => {
  const guest = await admittedGuest();
  guest.name = 'Ada Admin';
  await guest.join(callID, inviteID);
  guest.emit('callControl:callMessage', { callID, method: 'MESSAGE', module: 'conference' });
  expect(await expert.next('callControl:callMessage')).toMatchObject({ from: { name: 'Robin' } });
  expect(JSON.stringify(expert.heard)).not.toContain('Ada Admin');
  expect(listed()).toContain('Robin');
});

test('the link tells how many have joined, not who', async () => {
  const { data } = await request(platform, `/api/callControl-scheduling/invitation/${callID}/${inviteID}`);
  expect(data).toHaveProperty('participants', [{}, {}]);
});

test('an open door lets a hundred in, also when they leave again; the next has to ask', async () => {
  expert.act(callID, 'join_auto_allow', { isAllowedToAutoJoin: true });
  await settle(expert);
  const guests = await Promise.all(Array.from({ length: 98 }, () => connectClient(platform)));
  for (const guest of guests) {
    guest.act(callID, 'join_request', { inviteID });
    guest.act(callID, 'hang_up');
  }
  await settle(...guests);
  await knock(await connectClient(platform, { name: 'Robin' }));
  expect(waiting()).toEqual(['Robin']);
});

test('the password is a new one when the customer has left; the old one holds for a minute', async () => {
  /** Whether it still leads to the customer. */
  async function opens(password: string) {
    expert.heard.length = 0;
    expert.emit('callControl:establishServiceSession', { serviceId: customer.serviceId, password });
    await settle(expert);
    return expert.heard.every(({ event }) => event !== 'callControl:wrongCombination');
  }

  vi.useFakeTimers({ toFake: ['Date'] });
  customer.act(callID, 'hang_up');
  const told = await customer.next('connection:refreshServiceInformation');
  const renewed = await customer.serviceInformation();
  expect(renewed.serviceId).toBe(customer.serviceId);
  expect(renewed.password).not.toBe(customer.password);
  // Not every client can ask for it, and one whose line was dead has missed the news.
  const { serviceId, password } = renewed;
  const toldAgain = await customer.register('connection:reRegisterConnection');
  expect([told, toldAgain]).toMatchObject([
    { serviceId, password },
    { serviceId, password },
  ]);

  // The expert stayed behind: the end of that call is nothing to the customer any more.
  vi.setSystemTime(Date.now() + 59_000);
  expert.act(callID, 'hang_up');
  expect([await opens(customer.password), await opens(renewed.password)]).toEqual([true, true]);
  vi.setSystemTime(Date.now() + 1000);
  expect([await opens(customer.password), await opens(renewed.password)]).toEqual([false, true]);
  await platform.restart();
  expect(await customer.serviceInformation()).toEqual(renewed);
});
