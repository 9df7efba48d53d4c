// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';

import { fakeFrame } from '../../core/fakes.ts';
import type { ArPlugin } from '../../core/host/host.ts';
import { testShell } from '../../testing.tsx';
import { createArService } from './arService.ts';

afterEach(() => vi.useRealTimers());

async function setUp(hasPlugin = true) {
  const orientation = { lock: vi.fn(async () => {}), unlock: vi.fn() };
  const sendMessage = vi.fn<ArPlugin['sendMessage']>();
  const { shell, sent, receive } = await testShell({
    host: { orientation, ...(hasPlugin && { arView: { sendMessage } }) },
  });
  shell.service(createArService).init();
  shell.service(createArService).init();
  const { frame, say } = fakeFrame();
  shell.rcMessenger.register(frame);
  const toScreen = vi.spyOn(shell.rcMessenger, 'send');
  sent.length = 0;
  const forwarded = () => toScreen.mock.calls.map(([, action]) => action);
  return { orientation, sendMessage, sent, receive, say, forwarded };
}

it('speaks to a view only between its start and its stop, and holds the screen until it has closed', async () => {
  const { orientation, sendMessage, sent, say } = await setUp();
  const sayAll = () =>
    ['ar:pointer', 'ar:state-change', 'conference:state-change', 'ar:stop-ar'].map((name) => say(name, {}));
  sayAll();
  say('ar:start-ar');
  say('ar:start-ar', { secret: 's' });
  sayAll();
  sayAll();
  await vi.dynamicImportSettled();
  expect(sent).toEqual(
    ['register', 'pointer', 'state-complete', 'participant-state-update', 'stop'].map((name) => [
      `cordova-unity:${name}`,
      expect.objectContaining({ secret: 's' }),
    ]),
  );
  const hear = sendMessage.mock.calls[0]![3];
  hear('Launched');
  expect(orientation.unlock).not.toHaveBeenCalled();
  hear('UNITY UNLOAD');
  expect(orientation.unlock).toHaveBeenCalledOnce();
});

it('tells the screen when the phone has no AR view', async () => {
  const { orientation, say, forwarded } = await setUp(false);
  say('ar:start-ar', { secret: 's' });
  await vi.dynamicImportSettled();
  expect(forwarded()).toMatchObject([
    { name: 'start_complete', params: { isConnected: false, isErrored: true } },
  ]);
  expect(orientation.lock).not.toHaveBeenCalledWith('landscape-primary');
});

const close = { name: 'feature', params: { feature: 'ar', open: false } };

it.each([
  [
    { name: 'create_flag', params: { flag: { label: 'Valve' } } },
    [{ name: 'create_flag', params: { id: 0, label: 'Valve' } }],
  ],
  [
    { name: 'update_flag', params: { flag: { id: 2 } } },
    [{ name: 'update_flag_label', params: { id: 2, label: '' } }],
  ],
  [{ name: 'delete_flag', params: { flag: { id: 2 } } }, [{ name: 'delete_flag', params: { id: 2 } }]],
  [{ name: 'delete_flag', params: { flag: { id: 'b7' } } }, [{ name: 'delete_flag', params: { id: 'b7' } }]],
  [{ name: 'delete_flag' }, []],
  [{ name: 'stop_ar', isAudioMuted: false }, [{ name: 'unmute_session' }, { name: 'stop_ar' }, close]],
  [{ name: 'stop_ar', isAudioMuted: true }, [{ name: 'mute_session' }, { name: 'stop_ar' }, close]],
  [{ name: 'hangup' }, [close, { name: 'hang_up' }]],
  [{ name: 'kick' }, []],
])('forwards the request %j once, also after two starts', async (request, actions) => {
  const { say, receive, forwarded } = await setUp();
  say('ar:start-ar', { secret: 'a' });
  say('ar:start-ar', { secret: 'b' });
  await vi.dynamicImportSettled();
  receive('cordova-unity:action-request', request);
  expect(forwarded()).toMatchObject(actions);
});

it.each([
  ['without a word gives the call back, muted', [], [{ name: 'mute_session' }, { name: 'stop_ar' }, close]],
  ['just before the screen ends AR changes nothing', ['ar:stop-ar'], []],
])('a view that closes %s', async (_, events, actions) => {
  const { say, sendMessage, forwarded } = await setUp();
  say('ar:start-ar', { secret: 's' });
  await vi.dynamicImportSettled();
  vi.useFakeTimers();
  sendMessage.mock.calls[0]![3]('UNITY UNLOAD');
  for (const event of events) say(event);
  await vi.advanceTimersByTimeAsync(3000);
  expect(forwarded()).toMatchObject(actions);
});
