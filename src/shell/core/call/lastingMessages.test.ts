// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';

import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { testShell } from '../../testing.tsx';

const me = { id: 'me@example.com', name: 'Me' };

let client: Awaited<ReturnType<typeof inCall>>;

/**
 * Enters call `c1` with the module `board` registered. `counted` collects the steps that reach the
 * board on this client, in their order, so a double delivery shows as a repeated step.
 */
async function inCall() {
  const { shell, sent, receive, enterCall } = await testShell({ user: me, page: 'conference' });
  await enterCall('c1');
  shell.callControl.registerForMessage('board');
  const counted: unknown[] = [];
  shell.broadcasts.on('callControl:MESSAGE:board' as any, ({ body }: any) => counted.push(body.step));

  /** What went out since the last look. */
  const taken = () =>
    sent.splice(0).flatMap(([event, payload]) => (event === 'callControl:callMessage' ? [payload] : []));
  /** The same of what belongs to a call, by name. */
  const takenNames = () =>
    sent.splice(0).flatMap(([event, payload]) => {
      // An action goes by its name and a call message by its step, or by its method when the body
      // has none, which makes a goodbye `BYE`.
      const { action, method, body } = fieldsOf(payload);
      if (event === 'conference:action-request') return fieldsOf(action).name;
      return event === 'callControl:callMessage' ? (fieldsOf(body).step ?? method) : [];
    });
  return {
    shell,
    receive,
    takenNames,
    enterCall,
    counted,
    taken,
    // A message without a step is what the client itself asks after coming back, shown as
    // 'question'.
    steps: (messages: unknown[]) =>
      messages.map((message) => fieldsOf(fieldsOf(message).body).step ?? 'question'),
    // Plays the server that sends a client its own messages back, by which the client learns that
    // they were heard.
    echo: (messages: unknown[]) => {
      for (const message of messages) receive('callControl:callMessage', message);
    },
    send: (step: string) => shell.callControl.sendLastingCallMessage('board', 'MESSAGE', { step }),
    // Loses the line and registers on a new one, without entering the call again.
    comeBack() {
      receive('disconnect', 'ping timeout');
      shell.app.trigger('register');
    },
  };
}

// Throws away what entering the call has sent. The returned function restores the real timers,
// which one test below replaces.
beforeEach(async () => {
  client = await inCall();
  client.taken();
  return () => vi.useRealTimers();
});

// Only `a` comes back of the first three. Once the question does too, `b` and `c` are known to be
// lost and go out again, behind `d`, which was sent on the new line. Their second echo isn't
// counted, and with nothing left waiting the last return sends no question.
test('what a dead line swallowed goes out again, once, after what the server still had to tell', () => {
  const { send, taken, steps, echo, comeBack, counted } = client;
  for (const step of ['a', 'b', 'c']) send(step);
  const [a] = taken();
  comeBack();
  const asked = taken();
  send('d');
  const [d] = taken();
  echo([a, ...asked, d]);
  const repeated = taken();
  echo([...repeated, ...repeated]);
  comeBack();
  expect([steps(asked), steps(repeated), counted, taken()]).toEqual([
    ['question'],
    ['b', 'c'],
    ['a', 'd', 'b', 'c'],
    [],
  ]);
});

// `a` was heard, `b` was not, and `c` is held back because the line is dead, so `cut` is empty.
// `d` waits although the line is there again; the echo of the question, asked on entering the
// call, releases all three in order.
test('what is sent before the server can pass it on waits behind what is older', () => {
  const { shell, send, taken, steps, echo, receive, enterCall } = client;
  send('a');
  echo(taken());
  send('b');
  taken();
  receive('disconnect', 'ping timeout');
  send('c');
  const cut = taken();
  shell.app.trigger('register');
  // Away for too long: the server passes nothing on until this client is in the call again.
  taken();
  send('d');
  return enterCall('c1').then(() => {
    const asked = taken();
    echo(asked);
    expect([cut, steps(asked), steps(taken())]).toEqual([[], ['question'], ['b', 'c', 'd']]);
  });
});

// `echo` is never called here. Both steps still reach the board once each, and each return sends
// only a question, not the steps again.
test('with a server that sends nothing back, all goes out at once and nothing twice, and still comes back here', async () => {
  vi.useFakeTimers();
  const { send, taken, steps, comeBack, counted } = client;
  send('a');
  await vi.advanceTimersByTimeAsync(5000);
  comeBack();
  send('b');
  await vi.advanceTimersByTimeAsync(0);
  comeBack();
  expect([steps(taken()), counted]).toEqual([
    ['a', 'question', 'b', 'question'],
    ['a', 'b'],
  ]);
});

// `send` returns what `withdrawCallMessage` needs to find the message. Neither step was echoed, so
// without the withdrawal `a` would be repeated along with `b`.
test('what is withdrawn does not go out again', () => {
  const { shell, send, taken, steps, echo, comeBack } = client;
  shell.callControl.withdrawCallMessage(send('a'));
  send('b');
  taken();
  comeBack();
  echo(taken());
  expect(steps(taken())).toEqual(['b']);
});

// `a` was echoed and isn't repeated. The chat action is added after hanging up and must still go
// out before the goodbye, since the server should hear it while the member is in the call.
test('who hangs up on a dead line is heard out: the goodbye on the next one comes after what they did last', () => {
  const { shell, send, taken, echo, comeBack, takenNames } = client;
  send('a');
  echo(taken());
  send('b');
  const chat = { name: 'chat', params: { message: 'Done', id: 'm1' }, destination: 'me' } as const;
  // The screen leaves after the shell, or before.
  shell.callControl.hangUp();
  shell.callControl.addUnheard({ callID: 'c1', actions: [chat] });
  taken();
  comeBack();
  expect(takenNames()).toEqual(['b', 'chat', 'hang_up', 'BYE']);
});

// Entering `c1` again must drop both the chat action and the first goodbye. The list is emptied
// before the line changes, so what remains is the second goodbye, said once.
test('what was said before somebody came back into the call is not said again when they leave it once more', async () => {
  const { shell, comeBack, enterCall, receive, takenNames } = client;
  const chat = { name: 'chat', params: { message: 'Done', id: 'm1' }, destination: 'me' } as const;
  shell.callControl.addUnheard({ callID: 'c1', actions: [chat] });
  shell.callControl.hangUp();
  receive('callControl:callInformation', { callID: 'c1', resultStatus: 'active' });
  shell.callControl.joinCall({ ...me, callID: 'c1' });
  await enterCall('c1');
  shell.callControl.hangUp();
  takenNames();
  comeBack();
  expect(takenNames()).toEqual(['hang_up', 'BYE']);
});

// `a` was never echoed and so is still waiting when the client hangs up. The news that `c1` has
// ended settles the goodbye, and in `c2` the new line carries neither of them, nor a question.
test('nothing is taken into the next call', async () => {
  const { shell, send, taken, comeBack, enterCall, receive } = client;
  send('a');
  shell.callControl.hangUp();
  receive('callControl:callInformation', { callID: 'c1', resultStatus: 'ended' });
  await enterCall('c2');
  taken();
  comeBack();
  expect(taken()).toEqual([]);
});
