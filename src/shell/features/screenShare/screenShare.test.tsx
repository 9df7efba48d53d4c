// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';

import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../testing.tsx';
import { reportMedia } from '../call/testing.ts';
import { createScreenShareWindow } from './sessionScreenShareWindow.ts';

const LONG = 'x'.repeat(60);
const SHORT = 'y'.repeat(59);

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

/** Starts on the desktop, with the picker open. */
async function choosing() {
  const track = Object.assign(new EventTarget(), { stop: vi.fn() });
  const getUserMedia = vi.fn(async () => ({ getTracks: () => [track], getVideoTracks: () => [track] }));
  const captureSources = vi.fn(async () =>
    [LONG, SHORT].map((name, place) => ({
      id: `window:${place}`,
      name,
      thumbnail: { toDataURL: () => 'data:,' },
    })),
  );
  const send = vi.fn();
  const { shell, enterCall, receive, said, show } = await testShell({
    page: 'conference',
    host: { captureSources, messages: { send, on() {} } },
  });
  vi.stubGlobal('navigator', { userAgent: '', mediaDevices: { getUserMedia } });
  await enterCall('c1');
  shell.service(createScreenShareWindow);
  reportMedia(shell, {});
  show(<DialogHost />);

  const isShared = shell.callControl.shareScreen().then(
    () => true,
    () => false,
  );
  receive('callControl:CLAIMANSWER', { content: 'screen', allowed: true, time: Date.now() });
  await screen.findByRole('button', { name: SHORT }, { timeout: 20_000 });
  return { shell, captureSources, getUserMedia, isShared, said, send, track };
}

const press = (name: string | RegExp) =>
  act(async () => fireEvent.click(screen.getByRole('button', { name })));

test('the small window names what is shared, and goes with the capture when another takes over', async () => {
  const { shell, getUserMedia, isShared, send, track } = await choosing();
  await press(`${LONG}...`);
  await press(/button\.share/);
  expect(await isShared).toBe(true);
  expect(getUserMedia.mock.lastCall).toMatchObject([
    { video: { mandatory: { chromeMediaSourceId: 'window:0' } } },
  ]);

  reportMedia(shell, { sender: 'me', video: { isSending: true, content: 'screen' } });
  reportMedia(shell, { sender: 'erik', video: { isSending: false } });
  expect(send.mock.calls).toMatchObject([
    ['screenshare:show', { sharingTranslation: `window.screenshare.sharing "${LONG}..."` }],
    ['screenshare:hide', { stop: false }],
  ]);
  expect(track.stop).toHaveBeenCalled();
});

test("the call's end closes the picker and captures nothing", async () => {
  const { shell, getUserMedia, isShared } = await choosing();
  await press(SHORT);
  act(shell.callControl.hangUp);
  expect([await isShared, shell.dialogs.isOpen()]).toEqual([false, false]);
  expect(getUserMedia).not.toHaveBeenCalled();
});

test('a failed refresh keeps the cards, and a window that is gone is told', async () => {
  const { captureSources, getUserMedia, isShared, said } = await choosing();
  captureSources.mockRejectedValue(new Error('No sources.'));
  getUserMedia.mockRejectedValue(new Error('Gone.'));
  await press(/refresh/);
  await press(SHORT);
  await press(/button\.share/);
  expect(await isShared).toBe(false);
  expect(said).toHaveBeenCalledWith({ text: 'dialog.screenshare.text.notShared', type: 'error' });
});

test('a shared screen that a tool took off the stage comes back by a press, the only moment in which browsers let it', async () => {
  const track = Object.assign(new EventTarget(), { stop: vi.fn() });
  let isPressed = false;
  const handlePress = () => {
    isPressed = true;
    setTimeout(() => (isPressed = false));
  };
  document.addEventListener('click', handlePress, true);
  onTestFinished(() => document.removeEventListener('click', handlePress, true));
  const getDisplayMedia = vi.fn(async () => {
    if (!isPressed) throw new DOMException('', 'InvalidAccessError');
    return { getTracks: () => [track], getVideoTracks: () => [track] };
  });
  const { shell, enterCall, receive, show } = await testShell({ page: 'conference' });
  vi.stubGlobal('navigator', { userAgent: '', mediaDevices: { getDisplayMedia } });
  await enterCall('c1');
  show(<DialogHost />);
  reportMedia(shell, { sender: 'me', video: { isSending: true, content: 'screen' } });
  shell.callControl.muteVideo();

  const handOver = vi.spyOn(shell.rcMessenger, 'send');
  const isBack = shell.callControl.resumeVideo();
  await screen.findByRole('button', { name: /button\.share/ }, { timeout: 20_000 });
  expect(getDisplayMedia).not.toHaveBeenCalled();
  await press(/button\.share/);
  receive('callControl:CLAIMANSWER', { content: 'screen', allowed: true, time: Date.now() });
  await isBack;
  expect(getDisplayMedia).toHaveBeenCalledOnce();
  expect(handOver).toHaveBeenCalledWith(
    'mediastream:save-stream',
    expect.objectContaining({ type: 'video' }),
  );
  expect(track.stop).not.toHaveBeenCalled();
});
