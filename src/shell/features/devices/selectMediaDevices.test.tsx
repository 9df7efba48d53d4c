// @vitest-environment happy-dom
import { act, cleanup, screen } from '@testing-library/react';
import { afterEach, describe, expect, test, vi } from 'vitest';

import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell, type Situation } from '../../testing.tsx';
import { reportMedia } from '../call/testing.ts';
import SelectMediaDevices from './SelectMediaDevices.tsx';

afterEach(cleanup);

async function setUp(situation: Situation = {}) {
  const scene = await testShell({ features: ['conference'], ...situation });
  const { dialogs } = scene.shell;
  scene.show(<DialogHost />);
  const open = async () => {
    const answer = dialogs.show(SelectMediaDevices, {}, { plain: true, kind: 'mustAnswer' });
    await screen.findByText('feature.title.peripheral_settings', {}, { timeout: 20_000 });
    return { answer };
  };
  return { ...scene, open };
}

test('the choice of devices of a call goes with it', async () => {
  const { open, enterCall, receive } = await setUp();
  await enterCall('c');
  const { answer } = await open();
  const end = expect(answer).rejects.toBeUndefined();
  await act(async () => receive('callControl:terminateCall', { callID: 'c' }));
  await end;
});

/** On Android, in a call: what the dialog of the devices asks of the conference screen for each kind of media. */
async function borrow({ isSeen = false, isHeard = false }) {
  const { shell, open, enterCall, receive } = await setUp({ platform: { android: true } });
  await enterCall('c');
  const flow = (isSending: boolean) => ({ isSending, isConnected: true, content: 'camera' as const });
  const hear = (isOn: boolean) => reportMedia(shell, { audio: flow(isOn), video: flow(false), sender: '' });
  reportMedia(shell, { audio: flow(isHeard), video: flow(isSeen), sender: isSeen ? 'me' : '' });
  const toScreen = vi.spyOn(shell.rcMessenger, 'send');
  const said = () =>
    toScreen.mock.calls.flatMap(([name, content]) => {
      const { name: action, params } = Object(name === 'angular:conference:action' && content);
      return action ? [`${action} ${params.type}`] : [];
    });
  const { answer } = await open();
  answer.catch(() => {});
  const close = () => act(async () => shell.dialogs.open.get().at(-1)?.cancel());
  return { receive, said, hear, close };
}

test.each([
  ['picture and sound', true, true, false, ['video', 'audio']],
  ['only the sound that was on', false, true, false, ['audio']],
  ['nothing that was off', false, false, false, []],
  ['nothing after the call', true, true, true, ['video', 'audio']],
])('on Android the others hear that the devices are away; back comes %s', async (...example) => {
  const [, isSeen, isHeard, isOver, types] = example;
  const { receive, said, hear, close } = await borrow({ isSeen, isHeard });
  const muted = types.map((type) => `mute_session ${type}`);
  expect(said()).toEqual(muted);
  hear(false);
  if (isOver) await act(async () => receive('callControl:terminateCall', { callID: 'c' }));
  await close();
  expect(said()).toEqual([...muted, ...(isOver ? [] : types.map((type) => `unmute_session ${type}`))]);
});

test('on Android a dialog that closes sooner than the line carries its mute leaves the microphone on', async () => {
  const { said, close } = await borrow({ isHeard: true });
  await close();
  expect(said()).toEqual(['mute_session audio', 'unmute_session audio']);
});

test('on Android a microphone that its owner has switched on and off below the dialog stays off', async () => {
  const { said, hear, close } = await borrow({ isHeard: true });
  for (const isOn of [false, true, false]) hear(isOn);
  await close();
  expect(said()).toEqual(['mute_session audio']);
});

describe.each([
  ['call that somebody has accepted', false],
  ['expert who has entered the number', true],
])('the choice of devices at the start holds up no %s', (_, isByNumber) => {
  async function arrive() {
    const { receive, enterCall, ...scene } = await setUp();
    scene.shell.storage.states.appReady = false;
    const session = { callID: 'c', defaultInvitationID: 'i' };
    const begin = async () =>
      isByNumber
        ? act(async () => receive('callControl:serviceSessionRequested', session))
        : enterCall(session.callID);
    return { ...scene, begin };
  }

  test('while it stands', async () => {
    const { open, begin } = await arrive();
    const { answer } = await open();
    await begin();
    expect(await answer).toHaveProperty('cameraChanged');
  });

  test('before it stands, and is asked another time', async () => {
    const { shell, begin } = await arrive();
    await begin();
    const closed = vi.fn();
    await act(async () => {
      void shell.dialogs.show(SelectMediaDevices, {}, { plain: true, kind: 'mustAnswer' }).then(closed);
    });
    await vi.waitFor(() => expect(closed).toHaveBeenCalled());
    expect(shell.storage.data.devicesSaved).toBe(false);
  });
});
