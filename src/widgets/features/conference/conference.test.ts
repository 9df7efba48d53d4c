// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';

import type { MarkedStream } from '../../../media/streams.ts';
import type {
  ConferenceFeature,
  MediaType,
  ConferenceState,
  Participant,
  SentAction,
} from '../../../protocol/conference.ts';
import type { WidgetsStore } from '../../app/store/store.ts';
import { startWidgets, type StartedWidgets } from '../../app/testing.ts';
import { createConference, type ConferenceService } from './conference.ts';
import { conferenceSlice, initialConference } from './conferenceSlice.ts';
import { followFeatures } from './featureController.ts';
import { dispatchNotifications } from './notices/dispatcher.ts';
import { createNotices } from './notices/notices.ts';
import plugin from './plugin.ts';
import type { SendOwnAction } from './sessions/sendOwnAction.ts';
import { createUnconfirmed } from './unconfirmed.ts';

const user = { id: 'eve@example.com', name: 'Eve Expert' };
const eve: Participant = { ...initialConference.currentParticipant, ...user };

const stateOf = (change: Partial<ConferenceState> = {}): ConferenceState => ({
  ...initialConference.call,
  callID: 'C1',
  inviteID: 'I1',
  activeArea: { features: [], participants: [eve] },
  ...change,
});

let server: StartedWidgets['server'];
let shell: StartedWidgets['shell'];
let widgets: StartedWidgets['widgets'];
let frame: Window;
let store: WidgetsStore;
let conference: ConferenceService;

/** Action names and other events that the server got since the last look, in their order. */
const sent = () => server.heard.splice(0).map(([event, { action }]) => (action as SentAction)?.name ?? event);
const held = () => conferenceSlice.of(store.getState());
const complete = (version = 1, state = stateOf()) => {
  server.send('conference:state-complete', { version, state });
};
const partial = (version: number, path: string, value: unknown) => {
  server.send('conference:state-partial', { version, stateUpdates: [{ path, value }] });
};

const deliver = (name: string, params?: object) =>
  server.send('conference:action-response', { name, params });
const toShell = (event: string) =>
  shell.heard.filter(({ eventName }) => eventName === event).map(({ content }) => content);
const sentParams = () => server.heard.splice(0).map(([, { action }]) => (action as SentAction).params);

const withLive = (live: Partial<Participant['live']>): Participant => ({
  ...eve,
  live: { ...eve.live, ...live },
});
const present = (participants: Participant[], ...features: ConferenceFeature[]) =>
  stateOf({ activeArea: { participants, features } });
const whiteboard: ConferenceFeature = { name: 'whiteboard', mode: 'interactive', data: { image: 'a.jpg' } };

/** A registered stream with one track, which is returned. */
function hold(type: MediaType, marks: Partial<MarkedStream> = {}) {
  const track = Object.assign(new EventTarget(), {
    readyState: 'live',
    stop: () => void (track.readyState = 'ended'),
  });
  conference.mediaStreams.registerStream(
    type,
    'local',
    Object.assign(new MediaStream(), { getTracks: () => [track], ...marks }),
  );
  return track;
}

function enter(state = stateOf()) {
  join();
  complete(1, state);
  sent();
}

afterEach(() => void vi.useRealTimers());

function join() {
  shell.send('conference-information', { callID: 'C1' });
  conference.joinConference();
}

beforeEach(() => {
  vi.spyOn(console, 'debug').mockImplementation(() => {});
  vi.stubGlobal(
    'MediaStream',
    class {
      active = true;
    },
  );
  localStorage.clear();
  const { handOver, ...others } = startWidgets(plugin);
  ({ server, shell, widgets } = others);
  ({ frame, widgetsStore: store } = widgets);
  conference = widgets.service(createConference);
  widgets.service(createUnconfirmed);
  handOver({ socketUser: { email: user.id, name: user.name } });
});

describe('joining', () => {
  it('keeps the invitation and the recording key out of the console', () => {
    const tell: SendOwnAction = (action) => conference.sendConferenceAction({ ...action, destination: 'me' });
    tell({ name: 'join_request', params: { external: true, inviteID: 'secret' } });
    tell({ name: 'update_user_encryption_key', params: { encryptionKey: 'secret' } });
    tell({ name: 'chat', params: { message: 'harmless' } });
    const written = JSON.stringify(vi.mocked(console.debug).mock.calls);
    expect(written).toMatch(/⬆ join_request.*⬆ update_user_encryption_key.*harmless/);
    expect(written).not.toContain('secret');
  });

  it('waits for the call, takes the preferences along, and happens once', () => {
    shell.send('settings:media-preferences', { preferences: { isVideoMuted: false } });
    conference.joinConference();
    expect(sent()).toEqual([]);
    join();
    conference.joinConference();
    expect(sent()).toEqual(['join', 'conference:request-state-complete']);
    expect(shell.heard[0]?.content).toMatchObject({
      callID: 'C1',
      action: { params: { preferences: { isVideoMuted: false } } },
    });
    expect(store.getState().settings.mediaPreferences.isVideoMuted).toBe(true);
  });

  it.each([
    ['this call', 'C1', false],
    ['another call', 'C0', true],
    ['a lobby that was abandoned', '', true],
  ])('leaves the camera off unless it was chosen for this call: %s', (_, callID, isVideoMuted) => {
    shell.send('settings:media-preferences', { preferences: { isVideoMuted: false, callID } });
    join();
    expect(shell.heard[0]?.content).toMatchObject({ action: { params: { preferences: { isVideoMuted } } } });
  });

  it('hands the call over to the shell', () => {
    conference.addConferenceInformation({ callID: 'C1', inviteID: 'I1' });
    conference.enterCall({});
    expect(shell.heard).toMatchObject([
      {
        eventName: 'conference:join-call',
        content: { callID: 'C1', user, activeCall: { defaultInvitationID: 'I1' } },
      },
    ]);
  });
});

describe('the mirrored state', () => {
  it('follows version by version, and asks for all of it after a gap', () => {
    join();
    partial(1, 'time', 5);
    expect(held().call.time).toBeUndefined();
    complete(4);
    const { waitingArea } = held().call;
    sent();
    partial(5, 'activeArea.participants.0.live.audio.muted', true);
    expect(held()).toMatchObject({
      call: { version: 5 },
      currentParticipant: { ...user, live: { audio: { muted: true }, video: { muted: false } } },
    });
    expect(held().call.waitingArea).toBe(waitingArea);
    partial(7, 'time', 7);
    expect(sent()).toEqual(['conference:request-state-complete']);
    partial(6, 'time', 6);
    expect(held().call).toMatchObject({ version: 6, time: 6 });
  });

  it('takes any update after version 0', () => {
    join();
    complete(0);
    partial(9, 'time', 9);
    expect(held().call).toMatchObject({ version: 9, time: 9 });
    partial(10, 'activeArea.participants.1', { ...eve, id: 'new' });
    expect(held().call.activeArea.participants.map(({ id }) => id)).toEqual([eve.id, 'new']);
  });

  it('counts missing lists as empty', () => {
    join();
    server.send('conference:state-complete', {
      version: 1,
      state: { callID: 'C1', activeArea: { participants: [user] } },
    });
    expect(held()).toMatchObject({
      call: {
        history: [],
        activeArea: { features: [] },
        waitingArea: { participants: [] },
        information: { tags: [] },
      },
      currentParticipant: { ...user, skills: {}, roles: [], live: { files: [], video: {}, metadata: {} } },
    });
  });

  it('tells the shell of the own sound while AR is open', () => {
    enter();
    partial(2, 'activeArea.participants.0.live.audio.muted', true);
    partial(3, 'activeArea.features', [{ name: 'ar' }]);
    partial(4, 'activeArea.participants.0.live.audio.muted', false);
    expect(toShell('conference:state-change')).toEqual([
      { state: { audio: { muted: false, inProgress: false } }, version: 4 },
    ]);
  });

  it('answers each new time-out mark once', () => {
    join();
    complete(1);
    sent();
    partial(2, 'activeArea.participants.0.isTimedOut', true);
    partial(3, 'time', 3);
    expect(sent()).toEqual(['timeout']);
  });
});

describe('leaving', () => {
  const hangUps = () => sent().filter((name) => name === 'hang_up').length;

  it.each<[string, () => void]>([
    ['the person', () => conference.hangupConference()],
    ['the shell', () => shell.send('conference:hang-up', {})],
    ['a closing page', () => frame.dispatchEvent(new Event('pagehide'))],
    ['the end of the call', () => complete(2, stateOf({ hasEnded: true }))],
  ])('tells the server once when %s ends the conference', (_, end) => {
    const removeStreams = vi.spyOn(conference.mediaStreams, 'removeStreams');
    join();
    complete();
    end();
    conference.hangupConference();
    shell.send('conference:hang-up', {});
    frame.dispatchEvent(new Event('pagehide'));
    expect(hangUps()).toBe(1);
    expect(removeStreams).toHaveBeenCalled();
    expect(held()).toEqual(initialConference);
  });

  it.each<[string, (save: { resolve(): void; reject(error: Error): void }) => unknown]>([
    ['is saved', ({ resolve }) => resolve()],
    ['fails', ({ reject }) => reject(new Error('Disk full'))],
    ['hangs', () => vi.advanceTimersByTime(5000)],
    ['loses its page', () => frame.dispatchEvent(new Event('pagehide'))],
  ])('silences the devices at once, and hangs up when a recording %s', async (_, end) => {
    vi.useFakeTimers();
    const save = { resolve: () => {}, reject: (_error: Error) => {} };
    conference.beforeLeaving(
      () => new Promise<void>((resolve, reject) => void Object.assign(save, { resolve, reject })),
    );
    enter();
    const microphone = hold('audio');
    conference.hangupConference();
    complete(2);
    expect(microphone.readyState).toBe('ended');
    expect(held().currentParticipant.live.audio.isDecoupled).toBe(true);
    expect(hangUps()).toBe(0);
    end(save);
    await vi.advanceTimersByTimeAsync(0);
    expect(server.heard).toMatchObject([[expect.any(String), { callID: 'C1', action: { name: 'hang_up' } }]]);
  });

  it('obeys the own removal, after the recording, with the rooms of before', async () => {
    conference.beforeLeaving(() => Promise.resolve());
    enter(stateOf({ sip: { rooms: { audio: 7, video: 8 } } }));
    deliver('kick_response', { userToKick: 'another' });
    expect(conference.isJoined()).toBe(true);
    deliver('kick_response', { userToKick: eve.id });
    expect(toShell('conference:kick_response')).toEqual([]);
    await vi.waitFor(() => expect(held()).toEqual(initialConference));
    expect(toShell('conference:kick_response')).toMatchObject([
      { callID: 'C1', activeCall: { fsRoomNumber: 7 } },
    ]);
  });

  it('reloads the app, without a hang-up, when a track cannot be stopped', () => {
    enter();
    hold('video').stop = () => {
      throw new Error('Stuck');
    };
    shell.send('conference:cleanup');
    frame.dispatchEvent(new Event('pagehide'));
    expect(toShell('reload-app')).toHaveLength(1);
    expect(hangUps()).toBe(0);
  });

  it('is not undone by a state that comes late', () => {
    join();
    conference.hangupConference();
    complete();
    partial(2, 'time', 2);
    expect(held()).toEqual(initialConference);
  });

  it('leaves a page alone that only asked to join', () => {
    conference.addConferenceInformation({ callID: 'C1' });
    frame.dispatchEvent(new Event('pagehide'));
    server.send('disconnect');
    shell.send('register');
    expect(sent()).toEqual([]);
  });
});

describe('a lost connection', () => {
  it('switches the media off, and takes them up again with a fresh state', () => {
    join();
    complete();
    server.send('disconnect');
    expect(held().currentParticipant.live.audio.isDecoupled).toBe(true);
    expect(store.getState().settings.isFsInformationValid).toBe(false);
    sent();
    shell.send('register');
    expect(held().currentParticipant.live.audio.isDecoupled).toBe(false);
    expect(sent()).toEqual(['timeout', 'conference:request-state-complete', 'request_media_information']);
  });

  it.each([
    [false, 0],
    [true, 2000],
  ])('joins the open features again (iOS: %s)', (isIOS, delay) => {
    vi.useFakeTimers();
    vi.spyOn(widgets.platformService, 'isIOS').mockReturnValue(isIOS);
    enter();
    server.send('disconnect');
    shell.send('register');
    sent();
    complete(2, present([eve], whiteboard));
    complete(3, present([eve], whiteboard));
    expect(server.heard).toHaveLength(isIOS ? 0 : 1);
    vi.advanceTimersByTime(delay);
    expect(sentParams()).toEqual([{ feature: 'whiteboard', mode: 'spectator', data: whiteboard.data }]);
  });

  it('keeps a handed-over picture', () => {
    const sending = present([withLive({ video: { ...eve.live.video, send: true, content: 'stream' } })]);
    enter(sending);
    const picture = hold('video', { isExternal: true });
    server.send('disconnect');
    expect(picture.readyState).toBe('live');
    shell.send('register');
    sent();
    complete(2, sending);
    expect([sent(), picture.readyState]).toEqual([[], 'live']);
    // The shell ends what it handed over as soon as it hears that it is not sent.
    const reportOf = (isSending: boolean) =>
      expect.objectContaining({ video: expect.objectContaining({ isSending }) });
    expect(toShell('conference:live-media')).toContainEqual(reportOf(true));
    expect(toShell('conference:live-media')).not.toContainEqual(reportOf(false));
  });

  it('joins again when the server may not have heard of it', () => {
    join();
    sent();
    server.send('disconnect');
    shell.send('register');
    expect(sent()[0]).toBe('join');
  });
});

describe('a line that was dead without a word', () => {
  const tell: SendOwnAction = (action) => conference.sendConferenceAction({ ...action, destination: 'me' });
  const mute = () => tell({ name: 'mute_session', params: { type: 'audio' } });
  const unmute = () => tell({ name: 'unmute_session', params: { type: 'audio', content: 'microphone' } });
  const closeBoard = () => tell({ name: 'feature', params: { feature: 'whiteboard', open: false } });
  const write = () => tell({ name: 'chat', params: { message: 'ok' } });
  const publish = (filename: string) => () => tell({ name: 'publish_snapshot', params: { filename } });
  const askToRecord = () =>
    conference.sendConferenceAction({ name: 'request_recording', params: {}, destination: 'all' });
  const withLight = (canUseFlashlight: boolean) =>
    present([withLive({ capabilities: { canUseFlashlight } })]);
  const loseLight = () =>
    tell({ name: 'change_capabilities', params: { capabilities: { canUseFlashlight: false } } });
  const declined = present([withLive({ metadata: { ...eve.live.metadata, acceptedRecording: false } })]);
  const speaking = (muted: boolean) =>
    present([withLive({ audio: { ...eve.live.audio, send: true, content: 'microphone', muted } })]);
  const written = (count: number) =>
    stateOf({
      history: Array.from({ length: count }, (_, place) => ({
        id: String(place),
        user,
        action: { name: 'chat', params: { message: 'ok' }, timestamp: '' },
      })),
    });

  it.each<[string, ConferenceState, (() => void)[], ConferenceState, string[]]>([
    ['a mute that was lost', speaking(false), [mute], speaking(false), ['mute_session']],
    ['a mute that arrived', speaking(false), [mute], speaking(true), []],
    ['the last of two decisions', speaking(false), [mute, unmute], speaking(true), ['unmute_session']],
    ['no decision that was taken back', speaking(false), [mute, unmute], speaking(false), []],
    [
      'a closed board, without joining it',
      present([eve], whiteboard),
      [closeBoard],
      present([eve], whiteboard),
      ['feature'],
    ],
    [
      'the one of two snapshots that nobody lists',
      present([eve]),
      [publish('a.jpg'), publish('b.jpg')],
      present([withLive({ files: [{ name: 'b.jpg' }] })]),
      ['publish_snapshot'],
    ],
    ['that a lost light is gone', withLight(true), [loseLight], withLight(true), ['change_capabilities']],
    ['no loss of a light that arrived', withLight(true), [loseLight], withLight(false), []],
    ['a lost request to record', present([eve]), [askToRecord], present([eve]), ['request_recording']],
    ['no request to record that was declined', present([eve]), [askToRecord], declined, []],
    ['a lost request after one that was declined', declined, [askToRecord], declined, ['request_recording']],
    [
      'no request to record that arrived',
      present([eve]),
      [askToRecord],
      present([withLive({ metadata: { ...eve.live.metadata, isRequestingRecording: true } })]),
      [],
    ],
    ['the messages that the history lacks', written(1), [write, write, write], written(2), ['chat', 'chat']],
  ])('repeats %s', (_, before, deeds, after, repeated) => {
    enter(before);
    for (const act of deeds) act();
    server.send('disconnect');
    shell.send('register');
    sent();
    complete(2, after);
    expect(sent()).toEqual(repeated);
  });

  it('leaves the messages in the order in which they were written', () => {
    const say = (message: string) => tell({ name: 'chat', params: { message } });
    enter();
    say('on the dead line');
    server.send('disconnect');
    sent();
    say('without a line');
    expect(sent()).toEqual([]);
    shell.send('register');
    sent();
    say('before the state is back');
    expect(sent()).toEqual([]);
    complete(2);
    const messages = ['on the dead line', 'without a line', 'before the state is back'];
    expect(sentParams()).toEqual(messages.map((message) => ({ message })));
    say('afterwards');
    expect(sent()).toEqual(['chat']);
  });

  it('sends what was written before a hang-up that comes sooner than the state', () => {
    enter();
    server.send('disconnect');
    tell({ name: 'chat', params: { message: 'I call you by phone' } });
    shell.send('register');
    sent();
    conference.hangupConference();
    expect(sent()).toEqual(['chat', 'hang_up']);
  });

  it('repeats nothing that would come as a surprise', () => {
    vi.useFakeTimers();
    enter(speaking(true));
    unmute();
    vi.advanceTimersByTime(30_000);
    server.send('disconnect');
    shell.send('register');
    sent();
    complete(2, speaking(true));
    expect(sent()).toEqual([]);
  });

  it('keeps no more than what the state has not shown', () => {
    enter(speaking(false));
    mute();
    partial(2, 'activeArea.participants.0.live.audio.muted', true);
    // The microphone is unmuted again, for example on the way out of the call by another device.
    partial(3, 'activeArea.participants.0.live.audio.muted', false);
    server.send('disconnect');
    shell.send('register');
    sent();
    complete(4, speaking(false));
    expect(sent()).toEqual([]);
  });
});

describe('the shell', () => {
  it.each<[string, object, string, object]>([
    [
      'conference:unmute-stream',
      { type: 'video' },
      'unmute_session',
      { type: 'video', content: 'stream', codecs: ['VP8', 'VP9'] },
    ],
    ['conference:mute-stream', { type: 'video' }, 'mute_session', { type: 'video' }],
    ['conference:decouple-session', { type: 'audio' }, 'decouple_session', { type: 'audio' }],
    [
      'conference:feature-close',
      { feature: 'whiteboard' },
      'feature',
      { feature: 'whiteboard', open: false },
    ],
  ])('asks with %s', (event, content, name, params) => {
    enter();
    shell.send(event, content);
    expect(server.heard).toMatchObject([
      [expect.any(String), { action: { name, params, destination: 'me' } }],
    ]);
  });

  it.each<[string, unknown, string[]]>([
    ['camera-1', true, ['default']],
    ['camera-1', { deviceId: { exact: 'camera-2' } }, ['camera-2']],
    ['camera-1', { facingMode: { exact: 'environment' } }, ['environment']],
    ['environment', { facingMode: { exact: 'environment' } }, []],
    ['camera-1', { width: 640 }, []],
    ['', true, []],
  ])('changes the camera "%s" to %j', (known, video, ids) => {
    enter(present([withLive({ metadata: { ...eve.live.metadata, devices: { audio: '', video: known } } })]));
    shell.send('settings:media-constraints', { mediaConstraints: { video: { video } } });
    expect(sentParams()).toEqual(
      ids.map((deviceId) => ({ type: 'video', content: 'stream', deviceId, label: '' })),
    );
  });
});

describe('another member', () => {
  const ann = { ...eve, id: 'ann', name: 'Ann' };
  const camera = { type: 'video', content: 'camera', deviceId: 'rear', label: 'Rear' };
  const grant = () =>
    store.dispatch(
      conferenceSlice.action('CONFERENCE/CONFERENCE_LOCAL_GRANT', { id: 'ann', isGranted: true }),
    );

  beforeEach(() => enter(present([eve, ann])));

  it.each([
    [false, 0, 'live'],
    [true, 1000, 'ended'],
  ])('changes the camera only after a grant (Android: %s)', (isAndroid, delay, readyState) => {
    vi.useFakeTimers();
    vi.spyOn(widgets.platformService, 'isAndroid').mockReturnValue(isAndroid);
    const track = hold('video');
    deliver('change_device', { ...camera, originId: 'ann' });
    vi.runAllTimers();
    expect(track.readyState).toBe('live');
    grant();
    deliver('change_device', { ...camera, originId: 'ann' });
    expect(track.readyState).toBe(readyState);
    expect(toShell('conference:change-device')).toEqual([]);
    vi.advanceTimersByTime(delay);
    expect(toShell('conference:change-device')).toEqual([camera]);
  });

  it('is known by what they answered, until they leave', () => {
    const known = () => held().cache.remoteaccess.ann;
    deliver('response_remoteaccess', {
      originId: 'ann',
      isAllowedToAccess: true,
      data: { connectionQuality: 'LTE' },
    });
    expect(known()).toEqual({ audio: [], video: [], connectionQuality: 'LTE', hasAccess: true });
    deliver('response_remoteaccess', { originId: 'ann', isAllowedToAccess: false });
    expect(known()).toEqual({ connectionQuality: 'LTE', hasAccess: false });
    deliver('response_remotequality', { originId: 'ann', qualityType: 'EDGE' });
    expect(known()).toEqual({ connectionQuality: 'EDGE' });
    complete(2);
    expect(known()).toEqual({ hasAccess: false });
  });

  it('is named in what their actions tell, and each change of a device stays its time', async () => {
    await widgets.translationService.dynamicallyImportTranslations('en');
    vi.useFakeTimers();
    dispatchNotifications(widgets, new AbortController().signal);
    const { currentSnackbar } = widgets.service(createNotices);
    const told: string[] = [];
    currentSnackbar.watch(() => told.push(currentSnackbar.get()?.message ?? ''));

    deliver('change_device', { ...camera, label: 'Unasked', originId: 'ann' });
    grant();
    deliver('change_device', { ...camera, deviceId: 'environment', label: 'Rückkamera', originId: 'ann' });
    deliver('change_quality', { qualityType: 'EDGE', originId: 'ann' });
    vi.advanceTimersByTime(2999);
    expect(told).toEqual(['Ann has changed your camera to "Back camera".']);

    for (const isAllowedToAccess of [true, true, false, false])
      deliver('response_remoteaccess', { originId: 'ann', isAllowedToAccess });
    deliver('notification', { id: 'constructor' });
    deliver('notification');
    deliver('notification', { id: 'REMOTE_SAVED_SNAPSHOT', textParams: { '${0}': '$& <b>' } });
    shell.send('conference:join-feature', { feature: 'cad-viewer', mode: 'interactive' });
    vi.runAllTimers();
    expect(told.slice(1)).toEqual([
      'Ann has changed your connection quality to "Low quality (EDGE)".',
      'Remote access request was accepted.',
      'Remote access was revoked by Ann.',
      'Remote access request was declined.',
      '$& <b> has saved a snapshot.',
      '3D Viewer (Interactive) is opened ...',
      '',
    ]);
  });
});

describe('the features of the call', () => {
  beforeEach(() => {
    enter();
    followFeatures(widgets, new AbortController().signal);
  });

  it('are each joined once, as far as skill and feature allow', () => {
    const skilled = { ...eve, skills: { feature: [] } };
    const viewer: ConferenceFeature = { name: 'cad-viewer', mode: 'spectator' };
    complete(2, present([skilled], whiteboard));
    complete(3, present([skilled], whiteboard, viewer));
    complete(4, present([skilled], whiteboard, viewer));
    expect(sentParams()).toEqual([
      { feature: 'whiteboard', mode: 'interactive', data: whiteboard.data },
      { feature: 'cad-viewer', mode: 'spectator' },
    ]);
    complete(5);
    complete(6, present([eve], whiteboard));
    expect(sentParams()).toMatchObject([{ feature: 'whiteboard', mode: 'spectator' }]);
  });

  it.each([
    ['left', 1],
    ['closed', 0],
  ])('are not told as opened when they were %s', (_, count) => {
    dispatchNotifications(widgets, new AbortController().signal);
    const viewer: ConferenceFeature = { name: 'cad-viewer', mode: 'spectator' };
    const features: ConferenceFeature[] = [{ ...viewer, mode: 'interactive' }];
    const open = Array.from({ length: count }, () => viewer);
    complete(2, present([withLive({ features: count ? features : [] })], ...open));
    shell.send('conference:join-feature', { feature: 'cad-viewer', mode: 'spectator' });
    expect(widgets.service(createNotices).currentSnackbar.get()).toBeUndefined();
  });

  it('keep the mode in which their opener joined before they were listed', () => {
    shell.send('conference:join-feature', { feature: 'cad-viewer', mode: 'interactive' });
    complete(2, present([{ ...eve, skills: { feature: [] } }], { name: 'cad-viewer', mode: 'spectator' }));
    expect(sentParams()).toMatchObject([{ mode: 'interactive' }, { mode: 'interactive' }]);
  });
});

it('what another writes is told above a tool that covers the call, and only then', () => {
  const around = document.implementation.createHTMLDocument();
  around.body.innerHTML = '<main></main>';
  vi.stubGlobal('frameElement', around.querySelector('main'));
  onTestFinished(() => void vi.unstubAllGlobals());
  enter();
  dispatchNotifications(widgets, new AbortController().signal);
  const history = ['Hello', 'Look at the seal'].map((message) => ({
    id: message,
    user: { id: 'ann', name: 'Ann' },
    action: { name: 'chat', params: { message }, timestamp: '' } as const,
  }));
  complete(2, stateOf({ history: history.slice(0, 1) }));
  around.body.insertAdjacentHTML('beforeend', '<dialog aria-modal="true"></dialog>');
  complete(3, stateOf({ history }));
  expect(toShell('conference:heard-from')).toMatchObject([{ text: 'Ann: Look at the seal' }]);
});

it('on glasses, which have no chat, each message stays until it can be read', () => {
  vi.useFakeTimers();
  vi.spyOn(widgets.platformService, 'isSmartGlasses').mockReturnValue(true);
  enter();
  dispatchNotifications(widgets, new AbortController().signal);
  const { currentSnackbar, showCustomSnackbar } = widgets.service(createNotices);
  const history = ['Shut the valve', 'Then wait'].map((message, id) => ({
    id: String(id),
    user: { id: 'ann', name: 'Ann' },
    action: { name: 'chat', params: { message }, timestamp: '' } as const,
  }));
  complete(2, stateOf({ history }));
  showCustomSnackbar('AUDIO_COUPLED');
  const shown = [0, 2999, 1, 2999].map((time) => {
    vi.advanceTimersByTime(time);
    return currentSnackbar.get()?.message;
  });
  const [first, second] = ['Ann: Shut the valve', 'Ann: Then wait'];
  expect(shown).toEqual([first, first, second, second]);
});

it('a frame that only knows of the call leaves the answers to the one that has joined', () => {
  shell.send('conference-information', { callID: 'C1' });
  deliver('request_remotequality', { originId: 'ann' });
  deliver('change_quality', { qualityType: 'EDGE', originId: 'ann' });
  expect([sent(), toShell('conference:change-quality')]).toEqual([[], []]);
});
