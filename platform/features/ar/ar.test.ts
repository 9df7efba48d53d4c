/*
 * Tests AR rooms and native views with real clients in a call. `startAr` brings a session to the
 * point where the customer runs the view, and the tests then check who may change the state, what
 * ends it and what a view gets to hear. Each test has a platform of its own, so the fixed room ID
 * can't clash between them.
 */
import { randomUUID } from 'node:crypto';

import { io } from 'socket.io-client';
import { afterEach, beforeEach, expect, test } from 'vitest';

import { SOCKET_PATH } from '../../../src/protocol/connection.ts';
import {
  connectClient,
  startPlatform,
  startSession,
  type TestClient,
  type TestPlatform,
} from '../../testing.ts';

let platform: TestPlatform;
beforeEach(async () => {
  platform = await startPlatform();
});
afterEach(() => platform.close());

const roomID = 'room';
const act = (client: TestClient, name: string, params = {}) =>
  client.emit('arState:action-request', { roomID, action: { name, params } });

/**
 * The request follows earlier actions on the same connection, so the answer shows what became of
 * them.
 */
async function stateOf(client: TestClient) {
  client.emit('arState:request-state-complete', { roomID });
  return (await client.next('arState:state-complete')).state;
}

/** The customer, who shows the picture, runs the view; the expert claims to. */
async function startAr() {
  const session = await startSession(platform);
  const { customer, expert, callID } = session;
  customer.act(callID, 'feature', { feature: 'ar', open: true, data: { arStateID: roomID } });
  // A join is ignored while the call has no open room with this ID, so the expert has to see the
  // feature first.
  await expert.until(() => expert.state()?.activeArea.ar);
  // The expert joins first and names themselves as the one who runs the view. That claim must fail
  // because they send no video, leaving the role free for the customer.
  for (const [client, id] of [
    [expert, 'expert@example.com'],
    [customer, customer.serviceId],
  ] as const) {
    client.emit('arState:join-request', { roomID, activeParticipant: { id, device: 'iOS' } });
    await client.next('arState:state-complete');
  }
  // The status goes from `off` through `starting` to `started`. The second action would be ignored
  // without the first.
  act(customer, 'start_ar');
  act(customer, 'start_complete', { isConnected: true });
  expect((await expert.next('arState:action-response')).name).toBe('started_ar');
  return session;
}

test('members change the flags, but only who runs the view ends it, and a stranger does neither', async () => {
  const { customer, expert } = await startAr();
  const stranger = await connectClient(platform);
  stranger.emit('arState:join-request', { roomID });
  act(stranger, 'create_flag', { id: 9, label: 'Forged' });
  await stranger.register();
  // Of these four, two flags remain: the second 1 is a duplicate and `'3'` isn't a number. After
  // the renaming and the deletion only flag 2 is left, and the expert's `stop_ar` changes nothing.
  for (const id of [1, 1, 2, '3']) act(expert, 'create_flag', { id, label: 'New' });
  act(expert, 'update_flag_label', { id: 2, label: 'Valve' });
  act(expert, 'delete_flag', { id: 1 });
  act(expert, 'stop_ar');
  expect(await stateOf(expert)).toMatchObject({
    flags: [{ id: 2, label: 'Valve' }],
    activeParticipant: { id: customer.serviceId },
  });
  expect(stranger.heard.filter(({ event }) => event.startsWith('arState'))).toEqual([]);
});

type Session = Awaited<ReturnType<typeof startAr>>;

// The first two cases end AR through an action in the room. The other two change only the
// conference, and the room has to notice by itself.
test.each<[string, (session: Session) => void]>([
  ['it is stopped', ({ customer }) => act(customer, 'stop_ar')],
  ['its view fails', ({ customer }) => act(customer, 'start_complete', { isErrored: true })],
  ['its member hangs up', ({ customer, callID }) => customer.act(callID, 'hang_up')],
  [
    'another takes the picture',
    ({ expert, callID }) => expert.act(callID, 'unmute_session', { type: 'video', content: 'camera' }),
  ],
])('AR and its feature end when %s', async (_, end) => {
  const session = await startAr();
  const { expert } = session;
  end(session);
  expect((await expert.next('arState:action-response')).name).toBe('stopped_ar');
  // Ending the room must also close the feature in the call, which is a separate step on the
  // server.
  await expert.until(() => expert.state()?.activeArea.features.length === 0);
});

test('who takes the picture from an AR view keeps the sound: no state has them send video while AR is open', async () => {
  const { expert, callID } = await startAr();
  expert.act(callID, 'unmute_session', { type: 'video', content: 'camera' });
  // Takes the first state in which the expert sends video. The feature must already be gone in
  // that one, not just in a later one.
  const area = await expert.until(() => {
    const { activeArea } = expert.state()!;
    const isShowing = activeArea.participants.some(
      ({ id, live }) => id === 'expert@example.com' && live.video.send,
    );
    return isShowing && activeArea;
  });
  expect(area.features).toEqual([]);
});

test("a view hears its member without their tokens, nobody else, and is stopped with the member's call", async () => {
  const { customer, expert, callID } = await startSession(platform);
  // A UUID has 36 characters, letters, digits and hyphens, which fits the pattern for secrets.
  const secret = randomUUID();
  customer.emit('cordova-unity:register', { secret });
  await customer.register();
  // The view is a bare socket without a sign-in. `forceNew` gives it a connection of its own.
  const view = io(platform.address, { path: SOCKET_PATH, transports: ['websocket'], forceNew: true });
  platform.sockets.add(view);
  // The listener is added as soon as this is called, so the call has to come before whatever
  // triggers the event.
  const next = (event: string) => new Promise((resolve) => view.once(event, resolve));
  view.emit('cordova-unity:register', { secret });
  view.emit('cordova-unity:action-request', { secret, name: 'create_flag' });
  expect(await customer.next('cordova-unity:action-request')).toMatchObject({ name: 'create_flag' });

  // Listening starts before the expert's attempt. If that were passed on, the promise would
  // resolve with `x: 0` and the comparison below would fail.
  const pointed = next('cordova-unity:pointer');
  expert.emit('cordova-unity:register', { secret });
  expert.emit('cordova-unity:pointer', { secret, params: { x: 0 } });
  await expert.register();
  customer.emit('cordova-unity:pointer', { secret, params: { x: 1 } });
  // The exact comparison also proves that no other field of the customer's message, such as a
  // token, came along.
  expect(await pointed).toEqual({ secret, params: { x: 1 } });

  const stopped = next('cordova-unity:stop');
  customer.act(callID, 'hang_up');
  expect(await stopped).toEqual({ secret });
});
