/*
 * Checks the two decisions behind a session: `wantedSession` turns server state and settings into
 * a goal or undefined, and `nextStep` compares a goal with what is present and names one step.
 * Both get plain objects, so no media is opened. The helpers build a goal and a present state that
 * already agree, so a row states only how it deviates.
 */
import { describe, expect, it } from 'vitest';

import type { MarkedStream } from '../../../../media/streams.ts';
import type { MediaType } from '../../../../protocol/conference.ts';
import { nextStep, wantedSession, type Present, type SessionInputs, type Wanted } from './steps.ts';

/**
 * Streams and goals share this object. `needsCapture` compares constraints as JSON, so the
 * defaults match, while a goal with `{}` leads to "capture".
 */
const constraints = { audio: false, video: { width: 1280 } };

/**
 * `active` and the track's state are set together, so they agree on whether the stream has ended.
 * `marks` comes last and can override a field or add flags such as `isLent`.
 */
const streamOf = (marks: Partial<MarkedStream> = {}, readyState = 'live') =>
  ({
    active: readyState === 'live',
    getTracks: () => [{ readyState }],
    constraints,
    ...marks,
  }) as MarkedStream;
/**
 * One shared object, because `nextStep` compares the session's stream with the local one by
 * identity: a second `streamOf()` would count as another stream.
 */
const camera = streamOf();
const ended = streamOf({}, 'ended');

const wanted = (change: Partial<Wanted> = {}): Wanted => ({
  userName: 'anna',
  room: '1002',
  send: true,
  muted: false,
  excludedCodecs: ['H264'],
  quality: 'LTE',
  constraints,
  isDevice: true,
  ...change,
});
/**
 * Matches the defaults of `wanted()`, so the two together need no step. `false` gives a session
 * that sends nothing, and no local stream either. `change` touches only the session.
 */
const sending = (stream: MarkedStream | false = camera, change = {}): Present => ({
  local: stream || undefined,
  session: { userName: 'anna', stream, muted: false, excludedCodecs: ['H264'], quality: 'LTE', ...change },
});

describe('the next step', () => {
  // Some rows depend on the order of checks: with `isDevice: false` and nothing present the answer
  // is "giveUp", not "connect", because the stream is looked at before the missing session. A lent
  // camera that has ended asks for nothing, even if the session carries another stream.
  const cases: [string, MediaType, Wanted | undefined, Present, string | undefined][] = [
    ['nothing wanted, nothing there', 'video', undefined, {}, undefined],
    ['nothing wanted any more', 'video', undefined, sending(), 'disconnect'],
    ['wanted', 'video', wanted(), {}, 'connect'],
    ['all as wanted', 'video', wanted(), sending(), undefined],
    ['another account', 'audio', wanted({ userName: 'bert' }), sending(), 'disconnect'],
    ['a watcher begins to show a picture', 'video', wanted(), sending(false), 'disconnect'],
    ['somebody else shows the picture now', 'video', wanted({ send: false }), sending(), 'renegotiate'],
    ['sound stays in both directions', 'audio', wanted({ send: false }), sending(), undefined],
    ['another camera was chosen', 'video', wanted({ constraints: {} }), sending(), 'capture'],
    [
      'another camera was chosen while the screen is shared',
      'video',
      wanted({ constraints: {} }),
      sending(streamOf({ isScreenStream: true })),
      undefined,
    ],
    ['the microphone was unplugged', 'audio', wanted(), sending(ended), 'capture'],
    ['a muted microphone stays off', 'audio', wanted({ muted: true }), sending(ended), undefined],
    [
      'a shared screen ended: no camera instead',
      'video',
      wanted({ isDevice: false }),
      sending(ended),
      'giveUp',
    ],
    [
      'a stream of the shell ended while the line was lost',
      'video',
      wanted({ isDevice: false }),
      {},
      'giveUp',
    ],
    [
      'it outlasted the lost line',
      'video',
      wanted({ isDevice: false }),
      { local: streamOf({ isExternal: true }) },
      'connect',
    ],
    [
      'the iOS app dials anew for other media',
      'video',
      wanted({ send: false, isRigid: true }),
      sending(),
      'disconnect',
    ],
    [
      'the iOS app has no camera to show',
      'video',
      wanted({ isRigid: true }),
      { ...sending(false), local: streamOf({ isPlaceholder: true }) },
      undefined,
    ],
    [
      'the camera is lent to the shell',
      'video',
      wanted(),
      sending(streamOf({ isLent: true }, 'ended')),
      undefined,
    ],
    [
      'on glasses a lent microphone reads as muted',
      'audio',
      wanted(),
      sending(streamOf({ isLent: true }, 'ended'), { muted: true }),
      undefined,
    ],
    [
      'a session was made anew while the camera is lent',
      'video',
      wanted(),
      { ...sending(streamOf({ isPlaceholder: true })), local: streamOf({ isLent: true }, 'ended') },
      undefined,
    ],
    ['a fresh stream waits', 'audio', wanted(), { ...sending(ended), local: camera }, 'renegotiate'],
    ['other codecs', 'video', wanted({ excludedCodecs: ['VP8', 'VP9'] }), sending(), 'renegotiate'],
    ['another quality', 'video', wanted({ quality: 'BEST' }), sending(), 'renegotiate'],
    ['sound knows no video codecs', 'audio', wanted({ excludedCodecs: ['VP8'] }), sending(), undefined],
    ['unmuted, the stream still runs', 'audio', wanted(), sending(camera, { muted: true }), 'unmute'],
  ];
  it.each(cases)('%s (%s)', (_, type, goal, present, step) => {
    expect(nextStep(type, goal, present)).toBe(step);
  });
});

describe('a session is wanted', () => {
  const side = { send: true, receive: true, muted: false, content: 'camera' };
  // Builds the nested objects anew for each call and copies `side` for each type, so a change to
  // video leaves audio and the next test alone.
  const inputs = (change: (inputs: any) => void = () => {}): SessionInputs => {
    const all = {
      liveState: { audio: { ...side }, video: { ...side }, metadata: {} },
      callState: {
        callID: 'c',
        sip: { rooms: { audio: 1001, video: 1002 } },
        activeArea: { features: [] as object[] },
      },
      settings: {
        mediaConstraints: { initialized: true, audio: { audio: true }, video: constraints },
        isFsInformationValid: true,
        fsInformation: { userName: 'a,b', password: 'x,y', excludedCodecs: ['H264'] },
      },
    };
    change(all);
    return all as unknown as SessionInputs;
  };

  // The lock alone mutes here: the server's `muted` is false and the third argument is true.
  it('with the account of its type, and stays muted while this client muted it', () => {
    expect(wantedSession('video', inputs(), true)).toMatchObject({
      userName: 'b',
      room: '1002',
      muted: true,
    });
  });

  // Unchanged, these inputs give a session, so undefined comes from the row's change. `send` and
  // `receive` both have to go, as either is enough. The AR feature counts only because video is
  // being sent.
  it.each<[string, (inputs: any) => void]>([
    ['neither sent nor received', (i) => Object.assign(i.liveState.video, { send: false, receive: false })],
    ['decoupled', (i) => (i.liveState.video.isDecoupled = true)],
    ['without a room', (i) => (i.callState.sip.rooms.video = 0)],
    ['before the constraints came', (i) => (i.settings.mediaConstraints.initialized = false)],
    ['with an outdated account', (i) => (i.settings.isFsInformationValid = false)],
    ['before its member agreed to be recorded', (i) => (i.mustAcceptRecording = true)],
    ['while AR has the camera', (i) => i.callState.activeArea.features.push({ name: 'ar' })],
  ])('not when it is %s', (_, change) => {
    expect(wantedSession('video', inputs(change), false)).toBeUndefined();
  });
});
