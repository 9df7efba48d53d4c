/*
 * Drives the session controller with a faked SIP library, fake devices and fake timers, while the
 * test itself plays the conference server. `setUp` builds a media stream service and a controller
 * around one mutable `live` state; `update` hands that state over, and `ask` reports the client's
 * own mute or unmute as it is sent. What comes back is read from `said`, `reasons`, `captured` and
 * the module-wide `agents`. Nothing links the two directions: an action in `said` changes no state
 * until the test calls `ask` or `update` itself. Time moves only when a test advances it, so
 * delays are checked to the millisecond.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';

import { loadSipLibrary, SIPPromiseSession, type SessionRequest } from '../../../../media/sipSession.ts';
import { createStream } from '../../../../media/streams.fixture.ts';
import { createMediaStreamService, type MediaStreamService } from '../../../../media/streams.ts';
import { fakeLibrary, WelcomeAgent, type Agent } from '../../../../media/userAgent.fixture.ts';
import { createSessionController } from './sessionController.ts';
import type { SessionInputs } from './steps.ts';

/**
 * Gives a promise together with the function that settles it. The executor runs synchronously, so
 * `resolve` is assigned before the return, which the `!` promises to the type checker.
 */
function deferred<T>() {
  let resolve!: (value: T) => void;
  const promise = new Promise<T>((settle) => (resolve = settle));
  return { promise, resolve };
}

/**
 * The fake library is handed this very array, so `afterEach` has to empty it in place; a new array
 * would stay unknown to the mock.
 */
const agents: Agent[] = [];
vi.mock('jssip', () => ({ default: fakeLibrary(WelcomeAgent, agents) }));
vi.mock('../../../../media/placeholders.ts', () => ({
  createPlaceholder: () => createStream({ isPlaceholder: true }),
}));

const register = (request: SessionRequest) => SIPPromiseSession(request);
/**
 * Passes through to `register` unless a test queues another result. Tests that let the first
 * attempts fail count on later calls reaching the real session code again.
 */
const openSession = vi.fn(register);
/** In ms. A session checks its traffic three times before it counts as connected. */
const UNTIL_MEDIA_FLOW = 500;

// The library is loaded before the first session needs it, however busy the machine is.
beforeAll(loadSipLibrary);

/** A member who sends sound, unless told otherwise; the test plays the server that owns the state. */
function setUp({
  getUserMedia = (async () => createStream()) as (wanted?: MediaStreamConstraints) => Promise<MediaStream>,
  host = {},
  sent = 'audio',
} = {}) {
  // Holds what `getUserMedia` delivered, in order of arrival. A request that was rejected or still
  // waits leaves no entry, so the length counts opened devices, not questions. Streams from
  // `getDisplayMedia` aren't noted.
  const captured: MediaStream[] = [];
  const devices = {
    getUserMedia: async (wanted?: MediaStreamConstraints) => {
      const stream = await getUserMedia(wanted);
      captured.push(stream);
      return stream;
    },
    getDisplayMedia: getUserMedia,
  };
  // `update` changes this one object in place. The controller's former and next inputs share it,
  // so a change here shows in both.
  const live = { send: true, receive: true, muted: false, inProgress: false, inError: false };
  // The computed keys come last and replace the empty entry of the chosen type. The other type
  // keeps an empty live state and gets neither a room nor constraints.
  const inputs = {
    liveState: { audio: {}, video: {}, metadata: {}, [sent]: live },
    callState: {
      callID: 'c',
      sip: { rooms: { [sent]: 1001 } },
      activeArea: { features: [], participants: [] },
    },
    settings: {
      mediaConstraints: { initialized: true, [sent]: { [sent]: true } },
      isFsInformationValid: true,
      fsInformation: { userName: 'anna', password: 'p', sipURL: 'ws://media/sip', fsHostName: 'media' },
    },
  } as unknown as SessionInputs;
  const said: string[] = [];
  const reasons: string[] = [];
  let isInterrupted = false;
  const streams = createMediaStreamService({ devices: devices as MediaDevices });
  const controller = createSessionController({
    streams,
    host: { openSession, elements: () => ({}), ...host },
    explain: (_, device) => reasons.push(device),
    onInterruption(_, isSo) {
      isInterrupted = isSo;
    },
    // Notes an action as its name and the remaining values, joined by spaces. Traffic reports
    // carry `isConnected` and are left out, as are actions for the other media type. An undefined
    // or empty value still leaves its space, as in 'unmute_session microphone ', so some tests
    // trim.
    sendAction({ name, params }) {
      const { type, ...values }: Record<string, unknown> = params;
      if (type === sent && !('isConnected' in params)) said.push([name, ...Object.values(values)].join(' '));
    },
  });
  return {
    said,
    reasons,
    isInterrupted: () => isInterrupted,
    // The device state is looked at first, so `agents` may still be empty while the microphone is
    // off.
    isHeard: () => streams.devices.audio.get() === 'live' && agents.at(-1)!.calls.length > 0,
    captured,
    end: controller.end,
    inputs,
    streams,
    lend: streams.lendLocalStreams,
    // The spread gives the controller a new object each time, so that a replaced `callState` or
    // `settings` differs between its former and next inputs. Advancing by 0 ms runs the promise
    // chains of the lanes without letting a retry or traffic timer elapse.
    async update(change: object = {}) {
      Object.assign(live, change);
      controller.update({ ...inputs });
      await vi.advanceTimersByTimeAsync(0);
    },
    // Only tells the controller what this client has sent. `live` stays as it was, just as the
    // server's state would until its answer; that answer is a separate `update`. Actions with a
    // destination other than 'me' would be ignored.
    async ask(name: 'mute_session' | 'unmute_session') {
      const params = { type: 'audio', content: 'microphone' } as const;
      controller.observe({ name, params, destination: 'me' });
      await vi.advanceTimersByTimeAsync(0);
    },
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  for (const level of ['debug', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  // Drops leftover results, above all those of `mockRejectedValue`, which would otherwise fail
  // each session of the next test.
  openSession.mockReset();
});
afterEach(() => {
  vi.useRealTimers();
  agents.length = 0;
});

it('tries again after a failure, once at a time and ever later, and tells of an interruption, not of a failed switch', async () => {
  const { update, said, isInterrupted } = setUp();
  openSession.mockRejectedValueOnce(new Error('refused')).mockRejectedValueOnce(new Error('refused'));
  await update();
  // Another change in the conference starts no further attempt.
  await update();
  // The first failure plans a retry after 2500 ms. The second `update` has the same wish as the
  // failed attempt, so `settle` returns early and the timer neither restarts nor doubles.
  await vi.advanceTimersByTimeAsync(2499);
  expect(openSession).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(openSession).toHaveBeenCalledTimes(2);
  expect(isInterrupted()).toBe(true);
  // The second failure has doubled the delay from 2500 to 5000 ms. Only a completed reconcile sets
  // it back.
  await vi.advanceTimersByTimeAsync(4999);
  expect(openSession).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(1);
  expect(openSession).toHaveBeenCalledTimes(3);
  await vi.advanceTimersByTimeAsync(UNTIL_MEDIA_FLOW);
  expect(isInterrupted()).toBe(false);
  expect(said).toEqual([]);
});

it('lets go of a refused session at once, and comes back with the microphone open', async () => {
  const { update, said, captured, isInterrupted } = setUp();
  await update();
  // The session stands already, so this loss comes through its `closed` signal and not through a
  // failed connect step.
  agents[0]!.emit('registrationFailed', { response: { status_code: 403 } });
  await update();
  await vi.advanceTimersByTimeAsync(2499);
  expect(isInterrupted()).toBe(true);
  // The 1 ms completes the retry delay of 2500 ms. The new session then checks its traffic at 0,
  // 250 and 500 ms, and the interruption ends with the third check.
  await vi.advanceTimersByTimeAsync(1 + UNTIL_MEDIA_FLOW);
  expect(isInterrupted()).toBe(false);
  expect(captured.map(({ active }) => active)).toEqual([false, true]);
  // Leaving a session that is still wanted marks the last report as outdated, so the state is told
  // once more when the new session stands.
  expect(said).toEqual(['updated_session false false']);
});

it('does not wait for ever for a silent media server', async () => {
  // This attempt settles only when its signal is aborted, as a server that never answers would
  // have it.
  openSession.mockImplementationOnce(
    ({ signal }) =>
      new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason))),
  );
  const { update, isInterrupted } = setUp();
  await update();
  // Registration may take 15,000 ms. The abort then carries a plain `Error`, not an `AbortError`,
  // so the lane treats it as a failure and not as something overtaken by a newer wish.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(isInterrupted()).toBe(true);
});

// The columns are the ending of the title, the time in ms at which the microphone answers, what is
// said beyond the first report, whether the member is heard in the end, and the host's
// peculiarities.
it.each([
  ['is heard once it does', 10_000, [], true],
  ['is heard even later', 40_000, ['updated_session true true'], true],
  ['stays silent after a press meanwhile', 10_000, ['muted_session'], false],
  ['stays silent on glasses too', 10_000, ['muted_session'], false, { keepsMicrophone: true }],
])(
  'hears the others while the microphone does not answer, is called muted, and %s',
  async (_, time, more, isHeard, host: object = {}) => {
    const { promise, resolve } = deferred<MediaStream>();
    const { update, ask, said, streams } = setUp({ getUserMedia: () => promise, host });
    await update({ content: 'microphone' });
    await vi.advanceTimersByTimeAsync(9000);
    await update({ muted: true });
    await vi.advanceTimersByTimeAsync(time - 9000);
    // `takeBack` acts only while `told.last` is 'noDevice'. The member's own mute sets it to
    // 'mute', so the late answer can't open the line again.
    if (!isHeard) await ask('mute_session');
    expect([agents[0]!.calls.length, said]).toEqual([1, ['updated_session true false', ...more]]);

    // Emptied in place, since the controller's `sendAction` pushes to this same array.
    said.length = 0;
    const microphone = createStream();
    resolve(microphone);
    await vi.advanceTimersByTimeAsync(0);
    expect([microphone.active, streams.devices.audio.get(), said.map((words) => words.trim())]).toEqual([
      isHeard,
      isHeard ? 'live' : 'off',
      isHeard ? ['unmute_session microphone'] : [],
    ]);
    if (!isHeard) return;
    // The controller has asked for the unmute by itself, but the stub doesn't lead that action
    // back to `observe`. The test does so, and then agrees as the server.
    await ask('unmute_session');
    await update({ muted: false });
    expect([streams.get('audio'), microphone.active, said.slice(1)]).toEqual([
      microphone,
      true,
      ['unmuted_session', 'updated_session false false'],
    ]);
  },
);

// Both rows take the unanswered microphone away: one by removing the stream while the line is cut,
// the other by lending it with the line intact.
it.each([
  ['the line was cut', true, (streams: MediaStreamService) => streams.removeStreams({ type: 'audio' })],
  ['a dialog borrowed it', false, (streams: MediaStreamService) => streams.lendLocalStreams('audio')],
])('opens a microphone that had not answered anew after %s, and is heard', async (_, isDecoupled, take) => {
  const answers: ((stream: MediaStream) => void)[] = [];
  // Keeps the resolver of each request, so that the test can answer the first one late and the
  // second one separately.
  const getUserMedia = () => new Promise<MediaStream>((resolve) => answers.push(resolve));
  const { update, said, streams, inputs, captured } = setUp({ getUserMedia });
  await update({ content: 'microphone' });
  await vi.advanceTimersByTimeAsync(9000);
  await update({ muted: true });
  said.length = 0;

  take(streams);
  await update({ isDecoupled });
  // The connection is lost meanwhile, so nobody would hear the microphone that opens now.
  answers[0]!(createStream());
  await vi.advanceTimersByTimeAsync(9000);
  expect([answers.length, captured.map(({ active }) => active)]).toEqual([1, [false]]);

  // A new version makes the controller take back what was lent; without it the second row would
  // keep its loan. The first row goes on because `isDecoupled` turns false.
  inputs.settings = { ...inputs.settings, version: 2 };
  await update({ isDecoupled: false });
  answers[1]!(createStream());
  await update();
  expect([said, captured.map(({ active }) => active)]).toEqual([
    ['unmute_session microphone '],
    [false, true],
  ]);
});

it('announces no camera when a screen is shared before it has answered', async () => {
  const { update, said, streams } = setUp({ getUserMedia: () => new Promise(() => {}), sent: 'video' });
  await update({ content: 'camera' });
  await vi.advanceTimersByTimeAsync(9000);
  expect(said).toEqual(['updated_session true false']);
  // Reaches the lanes through `streams.watch`, so no `update` is needed.
  streams.registerStream('video', 'local', createStream({ isScreenStream: true }));
  await vi.advanceTimersByTimeAsync(0);
  expect(said.filter((words) => words.startsWith('unmute_session'))).toEqual([]);
});

it('switches the microphone off when the person leaves before it is open', async () => {
  const microphone = createStream();
  const { promise, resolve } = deferred<MediaStream>();
  const { update, end, captured } = setUp({ getUserMedia: () => promise });
  await update();
  end();
  // Checked before time moves on: `end` has to abort a connecting session synchronously, although
  // its connect step still waits for the microphone.
  expect(openSession.mock.calls[0]![0].signal?.aborted).toBe(true);
  resolve(microphone);
  await vi.advanceTimersByTimeAsync(0);
  // Shows that the device did answer after the end, so the next check is about a stream that was
  // really opened and then stopped.
  expect(captured).toEqual([microphone]);
  expect(microphone.active).toBe(false);
});

it('mutes at once, also while the session still connects', async () => {
  const { promise, resolve } = deferred<void>();
  // Holds back the registration only. The microphone is opened alongside it, so there is already
  // something to mute.
  openSession.mockImplementationOnce((record) => promise.then(() => register(record)));
  const { update, ask, captured, said } = setUp();
  await update();
  await ask('mute_session');
  expect(captured.map(({ active }) => active)).toEqual([false]);
  expect(said).toEqual(['muted_session']);
  resolve();
  await vi.advanceTimersByTimeAsync(0);
  // The finished registration continues the same connect step, which must not open a second
  // microphone: the own mute still counts, though `live.muted` is false.
  expect(captured).toHaveLength(1);
});

it('opens the microphone again after an unmute, and then says so', async () => {
  const { update, ask, captured, said } = setUp();
  await update();
  await ask('mute_session');
  await update({ muted: true });
  await ask('unmute_session');
  // An own unmute only notes the wish. The confirmation waits until the server's state is unmuted
  // too.
  expect(said).toEqual(['muted_session']);
  await update({ muted: false });
  expect(captured.map(({ active }) => active)).toEqual([false, true]);
  expect(said).toEqual(['muted_session', 'unmuted_session', 'updated_session false false']);
});

it('does not undo a mute that overtakes the own unmute', async () => {
  const { update, ask, said } = setUp();
  await update({ muted: true });
  const { promise, resolve } = deferred<void>();
  const session = await openSession.mock.results[0]!.value;
  // Keeps the switch that follows the unmute hanging, so that the mute arrives in the middle of
  // it. Only the next call is replaced.
  vi.spyOn(session, 'setConfiguration').mockReturnValueOnce(promise);
  await ask('unmute_session');
  await update({ muted: false });
  await update({ muted: true, inProgress: true });
  said.length = 0;
  resolve();
  await update({ inProgress: false });
  expect(said).toEqual([]);
});

it('stays off when the line is back, though the server has missed the mute', async () => {
  const { update, ask, said, captured, isInterrupted } = setUp();
  await update();
  await update({ isDecoupled: true });
  expect(isInterrupted()).toBe(true);
  await ask('mute_session');
  // `live.muted` is still false here. The microphone stays off only because the lane remembers the
  // own mute until the client asks for the opposite.
  await update({ isDecoupled: false });
  expect(said).toEqual(['muted_session']);
  expect(captured.map(({ active }) => active)).toEqual([false]);
});

it('confirms a mute that somebody else asked for', async () => {
  const { update, captured, said } = setUp();
  await update();
  await update({ muted: true, inProgress: true });
  // The request is still marked as in progress, yet the mute must not be confirmed a second time.
  await update();
  expect(captured.map(({ active }) => active)).toEqual([false]);
  expect(said).toEqual(['muted_session']);
});

it('switches off what waits for a session when somebody else mutes it', async () => {
  const { update, captured } = setUp();
  openSession.mockRejectedValue(new Error('refused'));
  await update();
  // There is no session to mute, so the lane judges by the local stream whether the member is
  // open, and removes that stream.
  await update({ muted: true });
  expect(captured.map(({ active }) => active)).toEqual([false]);
});

it('does not call a microphone muted that the shell has borrowed', async () => {
  const { update, lend, said } = setUp();
  await update();
  lend('audio');
  // The settings version is unchanged, so this update leaves the loan in place.
  await update();
  expect(said).toEqual([]);
});

it('says that a refused microphone is muted, and asks the browser once', async () => {
  const refuse = vi.fn(() => Promise.reject(new DOMException('no', 'NotAllowedError')));
  const { update, said, reasons } = setUp({ getUserMedia: refuse });
  await update();
  // Plays the server's answer to the report. The muted state it brings must lead neither to
  // another question nor to a second explanation.
  await update({ muted: true, inError: true });
  expect(reasons).toEqual(['refused']);
  expect(said).toEqual(['updated_session true true']);
  expect(refuse).toHaveBeenCalledTimes(1);
});

// The third column lists the device ids that were asked for before the new choice. A choice of
// `audio: false` asks for nothing, so the second row has 'headset' alone.
it.each([
  ['after "none"', [{ audio: false }], []],
  ['in place of a missing one', [{ audio: { deviceId: 'headset' } }, { audio: false }], ['headset']],
  ['in place of a refused one', [{ audio: { deviceId: 'blocked' } }], ['blocked']],
])('is heard with a microphone that is chosen %s, unless it was muted too', async (_, before, tried) => {
  const getUserMedia = vi.fn(async ({ audio }: any = {}): Promise<MediaStream> => {
    if (audio.deviceId === 'headset') throw new DOMException('', 'NotFoundError');
    if (audio.deviceId === 'blocked') throw new DOMException('', 'NotAllowedError');
    return createStream();
  });
  // The second round builds a new controller within the same test, hence the cleared mock. Only
  // there does the member mute as well, and then the new choice must stay silent.
  for (const isMuted of [false, true]) {
    getUserMedia.mockClear();
    const { update, ask, inputs, said, isHeard } = setUp({ getUserMedia });
    const choose = (audio: object) => Object.assign(inputs.settings.mediaConstraints, { audio });
    for (const choice of before) {
      choose(choice);
      await update();
    }
    await update({ muted: true });
    if (isMuted) await ask('mute_session');
    expect(getUserMedia.mock.calls.map(([wanted]) => wanted.audio.deviceId)).toEqual(tried);
    said.length = 0;
    choose({ audio: { deviceId: 'desk' } });
    await update();
    expect(said.map((words) => words.trim())).toEqual(isMuted ? [] : ['unmute_session']);
    if (isMuted) continue;
    await ask('unmute_session');
    await update({ muted: false });
    expect(isHeard()).toBe(true);
  }
});

it('on glasses keeps a muted microphone, and is heard again without opening another', async () => {
  const { update, ask, captured, said } = setUp({ host: { keepsMicrophone: true } });
  await update();
  await ask('mute_session');
  await update({ muted: true });
  await ask('unmute_session');
  await update({ muted: false });
  expect(captured.map(({ active }) => active)).toEqual([true]);
  // There is no 'updated_session' here, unlike after reopening a microphone: a renegotiation marks
  // the report as outdated, a mere unmute of the session doesn't.
  expect(said).toEqual(['muted_session', 'unmuted_session']);
});

it('gives up sending once when a stream of the shell has ended', async () => {
  const { update, said, captured } = setUp();
  await update({ content: 'stream' });
  // Giving up notes an own mute, so sending is no longer wanted and this update doesn't ask again.
  await update();
  expect(said.filter((words) => words === 'mute_session')).toHaveLength(1);
  expect(captured).toEqual([]);
});

it('closes a microphone that was opened for an unmute which the server refuses', async () => {
  const { update, ask, captured, streams } = setUp();
  await update({ muted: true });
  // Opened directly through the stream service, before the unmute is sent, so the controller first
  // sees a stream that it doesn't send.
  await streams.acquireUserStream('audio', { audio: true });
  await ask('unmute_session');
  await update();
  expect(captured.at(-1)!.active).toBe(true);
  // While the unmute waits for its answer the stream is spared for a time. `live.muted` never
  // changes, so by now it has been released.
  await vi.advanceTimersByTimeAsync(5000);
  expect(captured.map(({ active }) => active)).toEqual([false]);
});

it('keeps a microphone that is being opened for an unmute while the session connects', async () => {
  const { promise, resolve } = deferred<MediaStream>();
  const { update, ask, streams } = setUp({ getUserMedia: () => promise });
  // Starts before the controller has any state. The muted session therefore connects while the
  // device is opening, a case in which the connect step must not silence it, as that would remove
  // the stream.
  const opening = streams.acquireUserStream('audio', { audio: true });
  await update({ muted: true });
  const microphone = createStream();
  resolve(microphone);
  await opening;
  await ask('unmute_session');
  await update({ muted: false });
  expect([streams.get('audio'), microphone.active]).toEqual([microphone, true]);
});

it('keeps a microphone that is opened for an unmute after the browser had refused it', async () => {
  const getUserMedia = vi.fn(async () => createStream());
  getUserMedia.mockRejectedValueOnce(new DOMException('no', 'NotAllowedError'));
  const { update, captured, streams } = setUp({ getUserMedia });
  await update();
  await update({ muted: true, inError: true });
  await streams.acquireUserStream('audio', { audio: true });
  // The refused request left no entry, so this is the second microphone. No unmute has been sent
  // yet; it survives because a member who lacks only the device counts as sending whenever
  // `live.send` is true.
  expect(captured.map(({ active }) => active)).toEqual([true]);
});

it('asks once for an output that the browser refuses, and again for new settings', async () => {
  const setSinkId = vi.fn(() => Promise.reject(new Error('refused')));
  const { update, inputs } = setUp({
    host: { elements: () => ({ outputAudio: { setSinkId, sinkId: '' } }) },
  });
  Object.assign(inputs.settings.mediaConstraints, { sink: 'headset' });
  // The wishes are '1 headset', '1 headset' and '2 headset'. The first is refused and remembered,
  // the second matches it and is skipped, the third differs and is tried: two calls.
  for (const version of [1, 1, 2]) {
    inputs.settings.version = version;
    await update();
  }
  expect(setSinkId).toHaveBeenCalledTimes(2);
});

it('sends a key frame whenever somebody begins to watch, also after an interruption', async () => {
  const { update, inputs } = setUp({ sent: 'video' });
  await update();
  const setParameters = vi.fn(async () => {});
  const sender = { track: { kind: 'video' }, getParameters: () => ({ encodings: [{}] }), setParameters };
  // Puts a video sender into the fake connection of the newest call, so that a key frame shows up
  // as a call of `setParameters`.
  Object.assign(agents.at(-1)!.calls.at(-1)!.call.connection, { getSenders: () => [sender] });
  const watchers = async (...connected: boolean[]) => {
    const participants = connected.map((isConnected, id) => ({ id, live: { video: { isConnected } } }));
    // A new `callState` is needed, since changing the old one would alter the former inputs too
    // and no watcher would look new.
    const callState = { ...inputs.callState, activeArea: { features: [], participants } };
    Object.assign(inputs, { callState });
    await update();
  };
  // Each row holds who is connected, by index, and the key frames so far. Participant 1 begins to
  // watch, then nothing changes, then participant 0 joins. Participant 1 drops out, which needs no
  // key frame, and counts as new on coming back: 1, 1, 2, 2, 3.
  for (const [connected, keyFrames] of [
    [[false, true], 1],
    [[false, true], 1],
    [[true, true], 2],
    [[true, false], 2],
    [[true, true], 3],
  ] as const) {
    await watchers(...connected);
    expect(setParameters).toHaveBeenCalledTimes(keyFrames);
  }
  expect(setParameters).toHaveBeenCalledWith({ encodings: [{}] }, { encodingOptions: [{ keyFrame: true }] });
});
