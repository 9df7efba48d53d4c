// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import { hostConference } from './hostConference.ts';

type Needs = Parameters<typeof hostConference>[0];

function setUp() {
  const screen = events();
  const application = events();
  const broadcasts = events();
  const media = new EventTarget();
  const sent: string[] = [];
  const removers = new Map<unknown, () => void>();
  let hook: (() => void) | null = null;
  let callID = 'c1';

  const hangUp = vi.fn(() => {
    if (!callID) return;
    callID = '';
    broadcasts.send('callControl:callEnded');
  });
  const go = vi.fn(() => Promise.resolve(true));
  const devices = { connectionQuality: 'LTE' };
  const shell = {
    app: {
      onEvent: (name: string, listener: () => void) => removers.set(listener, application.on(name, listener)),
      removeEvent: (_: string, listener: () => void) => removers.get(listener)?.(),
      reload: vi.fn(),
    },
    broadcasts,
    callControl: { getCallID: () => callID, hangUp },
    deviceSettings: { constraints: () => devices, forConference: () => Promise.resolve(devices) },
    feature: { broadcastFeatures: () => sent.push('features-init') },
    logger: { error: (error: unknown) => expect.unreachable(String(error)) },
    rcMessenger: {
      on: screen.on,
      send(name: string) {
        sent.push(name);
        // The screen answers this request while it is being told.
        if (name === 'conference:hang-up') report('hang_up');
      },
      onReady(run: () => void) {
        hook = run;
        return () => {
          hook = null;
        };
      },
    },
    router: { go },
    storage: {
      fsConfig: { excludedCodecs: ['H264'] },
      features: { state: { default: { all: 'DASHBOARD' } } },
    },
    toast: { show: vi.fn() },
  } as unknown as Needs;

  const report = (name: string) => {
    screen.send('conference:react-conference-action', { callID, action: { name } });
  };
  const onJoined = vi.fn();
  const conference = hostConference(shell, onJoined, media);
  onTestFinished(conference.leave);
  hook!();
  return { conference, report, sent, hangUp, go, media, application, broadcasts, onJoined, hook: () => hook };
}

test('the screen learns its call at the handshake, and what to capture with the moment it joins', () => {
  const { report, sent, onJoined } = setUp();
  expect(sent).toEqual(['settings:media-codecs', 'conference-information', 'features-init']);
  report('join');
  expect(sent.at(-1)).toBe('settings:media-constraints');
  expect(onJoined).toHaveBeenCalled();
});

test("the screen's hang-up ends the call, stops the camera and opens the start page", () => {
  const { report, sent, hangUp, go } = setUp();
  sent.length = 0;
  report('hang_up');
  expect(hangUp).toHaveBeenCalledTimes(1);
  expect(sent).toEqual(['conference:cleanup']);
  expect(go).toHaveBeenCalledExactlyOnceWith('DASHBOARD');
});

test("the page's own hang-up takes the screen along", () => {
  const { conference, sent, go } = setUp();
  sent.length = 0;
  conference.hangUpCall();
  conference.hangUpCall();
  expect(sent).toEqual(['conference:hang-up', 'conference:cleanup']);
  expect(go).toHaveBeenCalledTimes(1);
});

test('closing the tab ends the call at once', () => {
  const { hangUp, sent } = setUp();
  window.dispatchEvent(new Event('pagehide'));
  expect(hangUp).toHaveBeenCalledTimes(1);
  expect(sent).toContain('conference:hang-up');
});

test('a page that is left ends its call and listens no more', async () => {
  const { conference, sent, hook, media, application, broadcasts } = setUp();
  media.dispatchEvent(new Event('devicechange'));
  await vi.waitFor(() => expect(sent.at(-1)).toBe('settings:media-constraints'));

  sent.length = 0;
  conference.leave();
  expect(sent).toEqual(['conference:hang-up', 'conference:cleanup']);
  expect(hook()).toBeNull();

  media.dispatchEvent(new Event('devicechange'));
  application.send('fsconfig');
  broadcasts.send('mediasettings:update', true);
  broadcasts.send('callControl:callEnded');
  await Promise.resolve();
  expect(sent).toHaveLength(2);
});
