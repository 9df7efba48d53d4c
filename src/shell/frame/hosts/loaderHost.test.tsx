// @vitest-environment happy-dom
import { act, cleanup, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import { LoaderHost } from './LoaderHost.tsx';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const kim = { id: 'kim@example.com', name: 'Kim' };
const isConnecting = () => screen.queryByText('views.conference.loader.establishCall') !== null;

async function setUp() {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const scene = await testShell({ features: ['conference'], user: { email: 'me@example.com', name: 'Me' } });
  scene.show(<LoaderHost />);
  const ring = () => act(() => scene.receive('callControl:CALLINVITE', { from: kim }));
  const answerPush = () =>
    act(() => {
      scene.shell.page.callTrigger = { ...kim, accepted: true, ready: true };
      scene.shell.broadcasts.send('callControl:callTrigger');
    });
  return { ...scene, ring, answerPush };
}

test('from the press on, an accepted call connects until its screen has joined, and never while it is left', async () => {
  const { shell, ring, enterCall } = await setUp();
  ring();
  expect(isConnecting()).toBe(false);
  act(() => shell.callControl.acceptCall());
  expect(isConnecting()).toBe(true);
  await enterCall('c');
  expect(isConnecting()).toBe(true);
  const { sessionControl } = shell;
  act(() => sessionControl.follow({ ...sessionControl.live.get(), isJoined: true }));
  expect(isConnecting()).toBe(false);
  act(() => shell.callControl.hangUp());
  expect(isConnecting()).toBe(false);
});

test('who has answered a push message waits for the caller in the same way', async () => {
  const { shell, ring, answerPush } = await setUp();
  answerPush();
  expect(isConnecting()).toBe(true);
  act(() => shell.app.trigger('register'));
  ring();
  expect([isConnecting(), shell.callControl.ringing.get().phase]).toEqual([true, 'accepted']);
});

test.each(['accepted', 'awaited'])('a call that was %s and does not come is told, and goes', async (way) => {
  const { shell, said, ring, answerPush } = await setUp();
  if (way === 'awaited') answerPush();
  else ring();
  act(() => shell.callControl.acceptCall());
  expect(isConnecting()).toBe(true);
  act(() => void vi.advanceTimersByTime(30_000));
  expect(isConnecting()).toBe(false);
  expect(said).toHaveBeenCalledWith({ text: 'views.provide.alert.couldNotConnect' });
});

test('whoever thinks better of it is not brought into the call any more', async () => {
  const { shell, ring, enterCall } = await setUp();
  ring();
  act(() => shell.callControl.acceptCall());
  act(() => screen.getByRole('button', { name: /hangUp/ }).click());
  expect(isConnecting()).toBe(false);
  await enterCall('c');
  expect(shell.callControl.getCallID()).toBe('');
});
