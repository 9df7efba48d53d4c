// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import { CLAIM_REFUSAL } from './claims.ts';

const kim = { id: 'kim@example.com', name: 'Kim' };
const me = { id: 'me@example.com', name: 'Me' };

/**
 * Enters the call on the real clock, and only then fakes the timers and empties `sent`, so a test
 * sees just what follows the entry.
 */
async function setUp() {
  const frame = await testShell({
    user: { email: me.id, name: me.name, role: 'expert' },
    page: 'conference',
  });
  await frame.enterCall('c1');
  vi.useFakeTimers();
  frame.sent.length = 0;
  return {
    ...frame,
    callControl: frame.shell.callControl,
    broadcast: vi.spyOn(frame.shell.broadcasts, 'send'),
    emitted: () => frame.sent.map(([event]) => event.replace('callControl:', '')),
    // A valid message from Kim for the running call; a test names only the fields that differ, as
    // they are spread last.
    tell: (message: object) =>
      frame.receive('callControl:callMessage', {
        from: kim,
        callID: 'c1',
        method: 'MESSAGE',
        module: 'conference',
        ...message,
      }),
  };
}

// Vitest runs the returned function after each test, so fake timers don't leak into the next one.
beforeEach(() => () => vi.useRealTimers());

// The client starts as the sender, so Kim's claim first changes the role and then announces the
// claim, while its own claim does nothing. A fixed text from `chat` gives its shared broadcast
// alone, and `REFDATA` is a method that `dispatch` passes over.
test.each([
  [{ body: 'hello' }, ['callControl:MESSAGE:conference']],
  [{ module: 'chat', method: 'INVITE' }, ['callControl:INVITE:chat']],
  [{ module: 'chat', body: 'uiClaimAndMuteButtonsReady' }, ['callControl:senderVideoConnected']],
  [{ body: 'cameraClaimed' }, ['callControl:changeRole', 'callControl:cameraHasBeenClaimed']],
  [{ body: 'cameraClaimed', from: me }, []],
  [{ module: 'unknown' }, []],
  [{ callID: 'other' }, []],
  [{ method: 'REFDATA' }, []],
  [{ from: null }, []],
])('the call message %j is passed on as %j', async (message, names) => {
  const { callControl, tell, broadcast } = await setUp();
  callControl.registerForMessage('chat');
  tell(message);
  expect(broadcast.mock.calls.map(([name]) => name)).toEqual(names);
});

// The first report gives both members and loses its `null`; the second is for another call. A
// goodbye without a list keeps the two, and one with a list replaces them.
test('the members are those that the server last named for this call', async () => {
  const { callControl, receive, tell } = await setUp();
  receive('callControl:userJoined', { ...kim, callID: 'c1', participants: [me, kim, null] });
  receive('callControl:userJoined', { ...kim, callID: 'other', participants: [] });
  tell({ method: 'BYE', body: {} });
  expect(callControl.getCallMembers()).toEqual([me, kim]);
  tell({ method: 'BYE', body: { participants: [me] } });
  expect(callControl.getCallMembers()).toEqual([me]);
});

test('another call does not take the place of the running one, and the one just left only when rung back', async () => {
  const { callControl, enterCall, receive } = await setUp();
  await enterCall('other');
  expect(callControl.getCallID()).toBe('c1');
  callControl.hangUp();
  receive('callControl:MULTIPOINTCALLINVITE', { from: kim, body: { callID: 'c1' } });
  callControl.acceptCall();
  await enterCall('c1');
  expect(callControl.getCallID()).toBe('c1');
});

// The answer for `camera` is ignored because its content differs. The wait of '250' arrives as a
// string and still counts as 250 ms. The action then runs for 7000 ms with a report every 2990, so
// at 2990 and 5980 but no longer at 8970. The claim ends 2000 ms after the failure.
test('a screen claim waits as told, reports itself while it acts, and ends also when it fails', async () => {
  const { callControl, receive, emitted } = await setUp();
  // The third argument of `setTimeout` is handed to `fail`, so the promise rejects with 'No
  // screen'.
  const action = vi.fn(() => new Promise((_, fail) => setTimeout(fail, 7000, 'No screen')));
  const outcome = callControl.claimRequest('screen', action).catch((error: unknown) => error);
  receive('callControl:CLAIMANSWER', { allowed: false, content: 'camera', time: Date.now() });
  receive('callControl:CLAIMANSWER', {
    allowed: true,
    content: 'screen',
    // The server's clock is not this one.
    time: Date.now() - 60_000,
    waitTime: '250',
  });
  await vi.advanceTimersByTimeAsync(249);
  expect(action).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1 + 7000 + 2000);
  expect(await outcome).toBe('No screen');
  expect(emitted().filter((event) => event.startsWith('CLAIM'))).toEqual([
    'CLAIM',
    'CLAIMSTILLINPROGRESS',
    'CLAIMSTILLINPROGRESS',
    'CLAIMENDED',
  ]);
});

test.each([
  ['refused', { allowed: false }, []],
  // The server may have allowed it all the same, and would keep the stage for it.
  ['missing', undefined, ['CLAIMENDED']],
])('a claim whose answer is %s does nothing and says so', async (_, answer, ended) => {
  const { callControl, receive, emitted, said } = await setUp();
  const action = vi.fn(async () => {});
  const outcome = callControl.claimRequest('camera', action).catch((error: unknown) => error);
  if (answer) receive('callControl:CLAIMANSWER', { ...answer, content: 'camera', time: Date.now() });
  // Longer than the 6000 ms after which a claim stops waiting for its answer, which the case
  // without one depends on.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await outcome).toBe(CLAIM_REFUSAL);
  expect(action).not.toHaveBeenCalled();
  expect(emitted().filter((event) => event === 'CLAIMENDED')).toEqual(ended);
  expect(said).toHaveBeenCalledOnce();
});
