// @vitest-environment happy-dom
import type { ReactElement } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { TO_WIDGETS } from '../../../protocol/bridge.ts';
import { IN_CALL } from '../../core/connection.ts';
import { fakeFrame, settle } from '../../core/fakes.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { testShell } from '../../testing.tsx';
import { hostConference } from './hostConference.ts';
import { returnTo } from './returning.ts';
import { reportMedia } from './testing.ts';

async function setUp({ isSlow = false } = {}) {
  const { answers, requests, shell, enterCall, receive, said } = await testShell({ page: 'conference' });
  const { app, broadcasts, callControl, dialogs, rcMessenger, router, sessionControl } = shell;
  app.trigger('register');
  await enterCall('c1');
  const { frame, heard: sent, say } = fakeFrame();
  const report = (name: string, params = {}) =>
    say('conference:react-conference-action', { callID: callControl.getCallID(), action: { name, params } });
  // The screen answers this request while it is being told.
  frame.contentDocument?.defaultView?.addEventListener(TO_WIDGETS, ({ detail }) => {
    if (detail.eventName === 'conference:hang-up' && !isSlow) report('hang_up');
  });

  const hangUp = vi.spyOn(callControl, 'hangUp');
  const go = vi.spyOn(router, 'go');
  const media = new EventTarget();
  const onJoined = vi.fn();
  const conference = hostConference(shell, onJoined, media);
  onTestFinished(conference.leave);
  const greet = () => rcMessenger.register(frame);
  greet();
  const join = () => say('conference:live-media', { ...sessionControl.live.get(), isJoined: true });
  return {
    answers,
    requests,
    socket: shell.socket,
    callControl,
    conference,
    dialogs,
    greet,
    join,
    receive,
    said,
    say,
    router,
    report,
    sent,
    hangUp,
    go,
    media,
    app,
    broadcasts,
    onJoined,
    sessionControl,
  };
}

test('other windows know of a call until it is left, for a second client would end it', async () => {
  const held = new Set<string>();
  const request = async (name: string, _: object, work: () => Promise<void>) => {
    held.add(name);
    await work();
    held.delete(name);
  };
  const query = async () => ({ held: [] });
  Object.defineProperty(navigator, 'locks', { configurable: true, value: { query, request } });
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'locks'));
  const { conference } = await setUp();
  expect([...held]).toEqual([IN_CALL]);
  conference.leave();
  await settle();
  expect([...held]).toEqual([]);
});

test('the screen learns its call at the handshake, and what to capture with the moment it joins', async () => {
  const { report, sent, onJoined } = await setUp();
  const own = sent.slice(sent.indexOf('settings:media-codecs'));
  expect(own.slice(0, 4)).toEqual([
    'settings:media-codecs',
    'conference-information',
    'features-init',
    'communication:data',
  ]);
  report('join');
  expect(sent.at(-1)).toBe('settings:media-constraints');
  expect(onJoined).toHaveBeenCalled();
});

test("one question at a time asks for this client's devices, and the next after it", async () => {
  const { broadcasts, dialogs } = await setUp();
  const ask = (id: string) =>
    broadcasts.send('remoteSettings:showPermissionRequest', { devices: ['camera'], from: { id, name: id } });
  ask('erik');
  ask('lea');
  expect(dialogs.open.get()).toHaveLength(1);
  dialogs.open.get()[0]!.cancel();
  await settle();
  ask('lea');
  expect(dialogs.open.get()).toHaveLength(1);
});

test("the screen's hang-up ends the call, stops the camera and opens the start page", async () => {
  const { report, sent, hangUp, go } = await setUp();
  sent.length = 0;
  report('hang_up');
  expect(hangUp).toHaveBeenCalledTimes(1);
  expect(sent).toEqual(['conference:cleanup']);
  expect(go).toHaveBeenCalledExactlyOnceWith('DASHBOARD', {}, { resumes: true });
});

test.each<[string, (call: Awaited<ReturnType<typeof setUp>>) => void, ...string[]]>([
  ['who hangs up', ({ report }) => report('hang_up'), 'views.conference.notification.callEnded'],
  [
    'who is removed',
    ({ say }) => say('conference:kick_response', { callID: 'c1' }),
    'views.conference.notification.removed',
  ],
  [
    'who is removed while recording',
    ({ say }) => {
      say('recording:outcome', { text: 'The recording is saved.' });
      say('conference:kick_response', { callID: 'c1' });
    },
    'views.conference.notification.removed The recording is saved.',
  ],
  [
    'whose call is ended by the server',
    ({ receive }) => receive('callControl:terminateCall', { callID: 'c1' }),
    'views.main.text.notification.callEnded',
  ],
  [
    'whose recording is ended with the call by the server',
    ({ receive, say }) => {
      receive('callControl:terminateCall', { callID: 'c1' });
      say('recording:outcome', { text: 'The recording is saved.' });
    },
    'views.main.text.notification.callEnded',
    'views.main.text.notification.callEnded The recording is saved.',
  ],
])('%s reads so', async (_, end, ...texts) => {
  const call = await setUp();
  end(call);
  expect(call.said.mock.calls.map(([toast]) => toast.text)).toEqual(texts);
});

test('the snapshot that somebody is saving as they hang up is saved all the same, also after a failure', async () => {
  const { answers, dialogs, report, said, say } = await setUp();
  const save = vi.fn().mockReturnValueOnce(500).mockReturnValue({ filename: 'a.jpg' });
  answers['POST /api/snapshots'] = save;
  say('conference:unsaved-snapshot', { callID: 'c1', data: 'data:,', isUnderWay: false });
  report('hang_up');
  await expect.poll(() => dialogs.open.get().length).toBe(1);
  const question = dialogs.open.get()[0]!.content as ReactElement<DialogProps>;
  question.props.close();
  const text = 'dialog.snapshot.notification.saved';
  await expect.poll(() => said.mock.lastCall?.[0]).toMatchObject({ text });
  expect(save).toHaveBeenCalledTimes(2);
});

test("the server knows by its connection whose snapshot it is, for a guest's phone sends no cookie", async () => {
  const { requests, say, socket } = await setUp();
  socket.id = 'line';
  say('conference:unsaved-snapshot', { callID: 'c1', data: 'data:,', isUnderWay: false });
  const upload = () => requests.find(({ call }) => call === 'POST /api/snapshots')?.body;
  await expect.poll(upload).toMatchObject({ callID: 'c1', socketID: 'line' });
});

test("the page's own hang-up takes the screen along", async () => {
  const { conference, sent, go } = await setUp();
  sent.length = 0;
  conference.hangUpCall();
  conference.hangUpCall();
  expect(sent).toEqual(['conference:hang-up', 'conference:cleanup']);
  expect(go).toHaveBeenCalledTimes(1);
});

test.each(['finished', 'stuck'])(
  'the call that another window ends waits for its screen, unless that is %s',
  async (screen) => {
    const { broadcasts, hangUp, report, sent, sessionControl, go } = await setUp({ isSlow: true });
    reportMedia({ sessionControl }, {});
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    sent.length = 0;
    broadcasts.send('conference:rcMessengerOtherInstanceLoggedIn');
    expect([sent, hangUp.mock.calls]).toEqual([['conference:hang-up'], []]);
    if (screen === 'finished') report('hang_up');
    else vi.runAllTimers();
    expect(go).toHaveBeenCalledExactlyOnceWith('OTHER_INSTANCE_LOGGED_IN', {}, { resumes: false });
  },
);

test.each(['finished', 'stuck', 'needed for the next call'])(
  'the call that the server ends keeps its page for the end of a recording, unless the screen is %s',
  async (screen) => {
    const { callControl, report, join, receive, router } = await setUp({ isSlow: true });
    join();
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    receive('callControl:terminateCall', { callID: 'c1' });
    await vi.advanceTimersByTimeAsync(1000);
    expect(router.current.get()?.name).toBe('conference');
    if (screen === 'finished') report('hang_up');
    else if (screen !== 'stuck') {
      receive('callControl:CALLINVITE', { from: { id: 'kim', name: 'Kim' } });
      await vi.advanceTimersByTimeAsync(1000);
      expect(router.current.get()?.name).toBe('conference');
      callControl.acceptCall();
    }
    await vi.advanceTimersByTimeAsync(screen === 'stuck' ? 5000 : 0);
    expect(router.current.get()?.name).toBe('DASHBOARD');
  },
);

test('whoever is alone and accepts another call doesn’t wait long for the end of a recording', async () => {
  const { callControl, join, receive, sessionControl } = await setUp({ isSlow: true });
  join();
  reportMedia({ sessionControl }, { isAlone: true });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  receive('callControl:CALLINVITE', { from: { id: 'kim', name: 'Kim' } });
  await vi.advanceTimersByTimeAsync(13_000);
  callControl.acceptCall();
  await vi.advanceTimersByTimeAsync(1000);
  expect(callControl.ringing.get().phase).toBe('accepted');
});

test('closing the tab ends the call at once', async () => {
  const { hangUp, sent } = await setUp();
  window.dispatchEvent(new Event('pagehide'));
  expect(hangUp).toHaveBeenCalledTimes(1);
  expect(sent).toContain('conference:hang-up');
});

test.each([
  [[], true],
  [['mute_session'], false],
  [['mute_session', 'unmute_session'], true],
])('after %j on a dead line the way back into the call is heard: %s', async (names, wasHeard) => {
  const { say, sessionControl, receive } = await setUp();
  const live = sessionControl.live.get();
  receive('connect');
  const tell = (isSending: boolean) =>
    say('conference:live-media', { ...live, isJoined: true, audio: { ...live.audio, isSending } });
  tell(true);
  receive('disconnect', 'transport close');
  tell(false);
  for (const name of names)
    say('conference:react-conference-action', {
      callID: 'c1',
      action: { name, params: { type: 'audio' }, destination: 'me' },
    });
  window.dispatchEvent(new Event('pagehide'));
  expect(returnTo('c1', { isPhoneApp: true })).toEqual({ wasIn: true, wasHeard });
});

test('a page that is left ends its call and listens no more', async () => {
  const { conference, greet, sent, media, app, broadcasts } = await setUp();
  media.dispatchEvent(new Event('devicechange'));
  await vi.waitFor(() => expect(sent.at(-1)).toBe('settings:media-constraints'));

  sent.length = 0;
  conference.leave();
  expect(sent).toEqual(['conference:hang-up', 'conference:cleanup']);
  media.dispatchEvent(new Event('devicechange'));
  app.trigger('fsconfig');
  broadcasts.send('mediasettings:update', true);
  broadcasts.send('callControl:callEnded', 'callEnded');
  // The bridge's own word on the media server.
  expect(sent.slice(2)).toEqual(['communication:data']);
  greet();
  await settle();
  expect(sent).not.toContain('conference-information');
});
