// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react';
import { createElement } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { createStream } from '../../../../media/streams.fixture.ts';
import { LateStream } from '../../../../media/streams.ts';
import { createShownMicrophone } from '../bridge/liveMedia.ts';
import { createConference } from '../conference.ts';
import { connected, member, showPart, towards } from '../controls/testing.tsx';
import { createNotices } from '../notices/notices.ts';
import { BottomToolbar } from './BottomToolbar.tsx';
import { microphoneEntry } from './deviceEntries.ts';
import { createDeviceSwitches } from './deviceSwitches.ts';
import { lendMicrophone } from './microphoneButton.ts';
import { createPresses } from './presses.ts';

vi.mock('../../../../media/placeholders.ts', () => ({
  createPlaceholder: () => createStream({ isPlaceholder: true }),
}));

/** Answers whoever asks the browser for a microphone or camera, until the test ends. */
function setUpDevices(getUserMedia: () => Promise<MediaStream>) {
  Object.defineProperty(navigator, 'mediaDevices', { configurable: true, value: { getUserMedia } });
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'mediaDevices'));
}

test.each([
  ['a camera that does not start is told', new DOMException('', 'AbortError'), 'CAM_ERROR_ACCESS'],
  ['a picture that comes after the end of the call is not', new LateStream(), undefined],
])('%s', async (_, error, notice) => {
  const { widgets, update, sent } = await showPart(null);
  update(connected(member('Eve')));
  const { mediaStreams } = widgets.service(createConference);
  vi.spyOn(mediaStreams, 'acquireUserStream').mockRejectedValue(error);
  await widgets.service(createDeviceSwitches).toggleCamera();
  expect([widgets.service(createNotices).shownLast(), sent()]).toEqual([notice, []]);
});

test.each([
  ['fails is told', 'NotReadableError', 'SCREEN_ERROR'],
  ['was cancelled is not', 'NotAllowedError', undefined],
])('a shared screen that %s', async (_, name, notice) => {
  const { widgets, update, sent } = await showPart(null);
  update(connected(member('Eve')));
  const { mediaStreams } = widgets.service(createConference);
  vi.spyOn(mediaStreams, 'acquireDisplayStream').mockRejectedValue(new DOMException('', name));
  await widgets.service(createDeviceSwitches).toggleScreen();
  expect([widgets.service(createNotices).shownLast(), sent()]).toEqual([notice, []]);
});

test.each([
  ['a phone', true, 'CAM_ERROR_ACCESS'],
  ['a browser, which may be asking for it', false, undefined],
])('of a camera that never answers is told on %s', async (_, isAndroidApp, notice) => {
  const { widgets, update } = await showPart(null);
  update(connected(member('Eve')));
  const { mediaStreams } = widgets.service(createConference);
  vi.spyOn(mediaStreams, 'acquireUserStream').mockReturnValue(new Promise(() => {}));
  vi.spyOn(widgets.platformService, 'isAndroidApp').mockReturnValue(isAndroidApp);
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  void widgets.service(createDeviceSwitches).toggleCamera();
  vi.advanceTimersByTime(10_000);
  expect(widgets.service(createNotices).shownLast()).toBe(notice);
});

test('what the browser refuses is no fault of another program', async () => {
  const { widgets, update, shell } = await showPart(null);
  update(connected(member('Eve')));
  const { mediaStreams } = widgets.service(createConference);
  vi.spyOn(mediaStreams, 'acquireUserStream').mockRejectedValue(new DOMException('', 'NotAllowedError'));
  await widgets.service(createDeviceSwitches).toggleCamera();
  expect(widgets.service(createNotices).shownLast()).toBeUndefined();
  expect(shell.heard.at(-1)).toEqual({
    eventName: 'conference:device-trouble',
    content: { type: 'video', device: 'refused' },
  });
});

test.each([
  ['is not on before it is in the call', 'unmuted', {}, false, ['true', 'true', 'mute_session']],
  ['is on in the call', 'unmuted', { isConnected: true }, false, ['false', 'false', 'mute_session']],
  ['awaited is given up by a press', 'muted', { isConnected: true }, true, ['true', 'true', 'mute_session']],
  [
    'that is off stays off until it opens',
    'muted',
    { isConnected: true },
    false,
    ['true', 'false', undefined],
  ],
])('a microphone %s', async (_, muted, state, isOpening, [isMute, isBusy, told]) => {
  setUpDevices(() => new Promise(() => {}));
  const { widgets, update, sent, shell } = await showPart(createElement(BottomToolbar));
  const life = new AbortController();
  lendMicrophone(widgets, life.signal);
  const eve = member('Eve', { skills: { mute_session: towards('me'), unmute_session: towards('me') } });
  const audio = { ...eve.live.audio, send: true, muted: muted === 'muted', ...state };
  update(connected({ ...eve, live: { ...eve.live, audio } }));
  const { mediaStreams } = widgets.service(createConference);
  if (isOpening) act(() => void mediaStreams.acquireUserStream('audio', { audio: true }));
  const button = screen.getByRole('button', { name: 'Mute' });
  expect(['aria-pressed', 'aria-busy'].map((name) => button.getAttribute(name))).toEqual([isMute, isBusy]);
  const lent = widgets.service(createShownMicrophone);
  expect([String(lent.get()?.isPressed), String(lent.get()?.isBusy)]).toEqual([isMute, isBusy]);
  act(() => button.click());
  expect(sent()[0]?.[0]).toBe(told);
  // By now the microphone is on, or about to be.
  act(() => shell.send('conference:toggle-microphone'));
  expect(sent()[0]?.[0]).toBe('mute_session');
  life.abort();
  expect(lent.get()).toBeUndefined();
});

test('a camera shows that it was asked for, and a second press gives it up without a word', async () => {
  let answer: (stream: MediaStream) => void = () => {};
  const getUserMedia = vi.fn(() => new Promise<MediaStream>((resolve) => (answer = resolve)));
  setUpDevices(getUserMedia);
  const { widgets, update, sent } = await showPart(createElement(BottomToolbar));
  vi.spyOn(widgets.platformService, 'isAndroidApp').mockReturnValue(true);
  const eve = member('Eve', { skills: { claim_session: towards('me') } });
  const video = { ...eve.live.video, isConnected: true, receive: true };
  update(connected({ ...eve, live: { ...eve.live, video } }));
  const button = screen.getByRole('button', { name: 'Video' });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  for (const isBusy of ['true', 'false']) {
    act(() => button.click());
    expect(['aria-busy', 'aria-pressed'].map((name) => button.getAttribute(name))).toEqual([isBusy, 'false']);
  }
  await vi.advanceTimersByTimeAsync(10_000);
  const camera = createStream();
  answer(camera);
  await vi.advanceTimersByTimeAsync(0);
  expect(getUserMedia).toHaveBeenCalledOnce();
  expect([camera.active, sent(), widgets.service(createNotices).shownLast()]).toEqual([false, [], undefined]);
});

test.each([
  ['at once, opens with the new settings', true, ['unmute_session']],
  ['later, stays off', false, []],
])('a camera that was opening when the shell borrowed it, and comes back %s', async (_, isBack, told) => {
  const getUserMedia = vi.fn(async () => createStream()).mockReturnValueOnce(new Promise(() => {}));
  setUpDevices(getUserMedia);
  const { widgets, update, sent } = await showPart(null);
  update(connected(member('Eve')));
  const { mediaStreams } = widgets.service(createConference);
  const opening = widgets.service(createDeviceSwitches).toggleCamera();
  mediaStreams.lendLocalStreams('video');
  if (isBack) mediaStreams.removeLocalStreams('video');
  await opening;
  expect(sent().map(([name]) => name)).toEqual(told);
});

test.each([
  ['that was switched on just before is heard', true, ['unmute_session']],
  ['that the call was opening is closed, to be opened anew', false, []],
])('when the line is cut, a microphone %s', async (_, muted, told) => {
  let answer: (stream: MediaStream) => void = () => {};
  setUpDevices(() => new Promise((resolve) => (answer = resolve)));
  const { widgets, update, server, sent } = await showPart(null);
  const eve = member('Eve');
  update(connected({ ...eve, live: { ...eve.live, audio: { ...eve.live.audio, send: true, muted } } }));
  const { mediaStreams } = widgets.service(createConference);
  const opening = muted
    ? widgets.service(createDeviceSwitches).toggleMicrophone()
    : mediaStreams.acquireUserStream('audio', { audio: true }).catch(() => {});
  act(() => server.send('disconnect'));
  const microphone = createStream();
  answer(microphone);
  await opening;
  expect([microphone.active, sent().map(([name]) => name)]).toEqual([muted, told]);
});

test.each([
  ['on while another one opens in its place', true, ['false', 'true']],
  ['off while nothing is heard or seen', false, ['true', 'false']],
])('microphone and camera are %s', async (_, isHeld, pressed) => {
  setUpDevices(() => new Promise(() => {}));
  const { widgets, update } = await showPart(createElement(BottomToolbar));
  const eve = member('Eve', { skills: { mute_session: towards('me') } });
  const sent = { send: true, muted: false, isConnected: true };
  const { audio, video } = eve.live;
  update(
    connected({ ...eve, live: { ...eve.live, audio: { ...audio, ...sent }, video: { ...video, ...sent } } }),
  );
  const { mediaStreams } = widgets.service(createConference);
  act(() => {
    for (const type of ['audio', 'video'] as const) {
      if (isHeld) mediaStreams.registerStream(type, 'local', createStream());
      void mediaStreams.acquireUserStream(type, { [type]: { deviceId: 'other' } });
    }
  });
  const isPressed = (name: string) => screen.getByRole('button', { name }).getAttribute('aria-pressed');
  expect(['Mute', 'Video'].map(isPressed)).toEqual(pressed);
});

test.each([
  ['by another member just now stays off for who wanted that, too', false, 100, 0],
  ['by another member a while ago is switched on by a press', false, 800, 1],
  ['by an own press is switched on by the next one', true, 100, 1],
])('a microphone that was switched off %s', async (_, isOwn, rest, openings) => {
  const { widgets, update } = await showPart(null);
  const { mediaStreams } = widgets.service(createConference);
  // The devices follow the conference before anything else does.
  widgets.widgetsStore.subscribe(() => mediaStreams.registerStream('audio', 'local', createStream()));
  const open = vi.spyOn(mediaStreams, 'acquireUserStream').mockReturnValue(new Promise(() => {}));
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const eve = member('Eve', { skills: { mute_session: towards('me'), unmute_session: towards('me') } });
  const { press } = widgets.service(createPresses);
  for (const muted of [false, true]) {
    const audio = { ...eve.live.audio, isConnected: true, send: true, muted };
    if (muted && isOwn) press(microphoneEntry);
    update(connected({ ...eve, live: { ...eve.live, audio } }));
  }
  vi.advanceTimersByTime(rest);
  press(microphoneEntry);
  expect(open).toHaveBeenCalledTimes(openings);
});

test('a press that meets another member’s does nothing, though one has switched the same just before', async () => {
  const { widgets, update, sent } = await showPart(null);
  const eve = member('Eve', { skills: { mute_session: towards('me'), unmute_session: towards('me') } });
  const { press } = widgets.service(createPresses);
  const become = (muted: boolean) => {
    const audio = { ...eve.live.audio, isConnected: true, send: true, muted };
    update(connected({ ...eve, live: { ...eve.live, audio } }));
  };
  become(false);
  press(microphoneEntry);
  become(true);
  become(false);
  expect(sent()).toHaveLength(1);
  press(microphoneEntry);
  expect(sent()).toEqual([]);
});
