// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import { testShell } from '../../testing.tsx';
import { hostConference } from './hostConference.ts';

async function setUp() {
  const { shell, enterCall } = await testShell({ page: 'conference' });
  const { app, broadcasts, callControl, rcMessenger, router } = shell;
  await enterCall('c1');
  const screen = events<any>();
  const media = new EventTarget();
  const sent: string[] = [];
  let hook: (() => void) | null = null;

  const hangUp = vi.spyOn(callControl, 'hangUp');
  const go = vi.spyOn(router, 'go');
  vi.spyOn(rcMessenger, 'on').mockImplementation(screen.on);
  vi.spyOn(rcMessenger, 'send').mockImplementation((name) => {
    sent.push(name);
    // The screen answers this request while it is being told.
    if (name === 'conference:hang-up') report('hang_up');
  });
  vi.spyOn(rcMessenger, 'onReady').mockImplementation((run) => {
    hook = run;
    return () => {
      hook = null;
    };
  });

  const report = (name: string) => {
    screen.send('conference:react-conference-action', { callID: callControl.getCallID(), action: { name } });
  };
  const onJoined = vi.fn();
  const conference = hostConference(shell, onJoined, media);
  onTestFinished(() => {
    if (hook) conference.leave();
  });
  hook!();
  return { conference, report, sent, hangUp, go, media, app, broadcasts, onJoined, hook: () => hook };
}

test('the screen learns its call at the handshake, and what to capture with the moment it joins', async () => {
  const { report, sent, onJoined } = await setUp();
  expect(sent).toEqual(['settings:media-codecs', 'conference-information', 'features-init']);
  report('join');
  expect(sent.at(-1)).toBe('settings:media-constraints');
  expect(onJoined).toHaveBeenCalled();
});

test("the screen's hang-up ends the call, stops the camera and opens the start page", async () => {
  const { report, sent, hangUp, go } = await setUp();
  sent.length = 0;
  report('hang_up');
  expect(hangUp).toHaveBeenCalledTimes(1);
  expect(sent).toEqual(['conference:cleanup']);
  expect(go).toHaveBeenCalledExactlyOnceWith('DASHBOARD');
});

test("the page's own hang-up takes the screen along", async () => {
  const { conference, sent, go } = await setUp();
  sent.length = 0;
  conference.hangUpCall();
  conference.hangUpCall();
  expect(sent).toEqual(['conference:hang-up', 'conference:cleanup']);
  expect(go).toHaveBeenCalledTimes(1);
});

test('closing the tab ends the call at once', async () => {
  const { hangUp, sent } = await setUp();
  window.dispatchEvent(new Event('pagehide'));
  expect(hangUp).toHaveBeenCalledTimes(1);
  expect(sent).toContain('conference:hang-up');
});

test('a page that is left ends its call and listens no more', async () => {
  const { conference, sent, hook, media, app, broadcasts } = await setUp();
  media.dispatchEvent(new Event('devicechange'));
  await vi.waitFor(() => expect(sent.at(-1)).toBe('settings:media-constraints'));

  sent.length = 0;
  conference.leave();
  expect(sent).toEqual(['conference:hang-up', 'conference:cleanup']);
  expect(hook()).toBeNull();

  media.dispatchEvent(new Event('devicechange'));
  app.trigger('fsconfig');
  broadcasts.send('mediasettings:update', true);
  broadcasts.send('callControl:callEnded', 'callEnded');
  await Promise.resolve();
  expect(sent).toHaveLength(2);
});
