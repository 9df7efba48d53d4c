import type { Socket } from 'jssip/lib/Socket';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { MediaConfiguration } from './sipConfiguration.ts';
import { conferenceProfile } from './sipProfile.ts';
import { SIPSession } from './sipSession.ts';
import { createStream } from './streams.fixture.ts';
import type { MarkedStream } from './streams.ts';
import { Agent, fakeLibrary } from './userAgent.fixture.ts';

const agents: Agent[] = [];
const library = fakeLibrary(Agent, agents);

const track = { kind: 'audio', readyState: 'live', enabled: true, stop: vi.fn() };
const stream = { getTracks: () => [track] } as unknown as MediaStream;

function open(room = '1001', sent: MarkedStream = stream, profile = conferenceProfile()) {
  const error = vi.fn();
  const configuration = {
    room,
    media: { audio: false, video: false, stream: sent },
    elements: {},
  } as unknown as MediaConfiguration;
  const server = { ua: { uri: 'sip:anna@media', password: 'p', pcConfig: {} }, wss: 'wss://media/sip' };
  return { session: new SIPSession(configuration, server, { error }, { library, profile }), error };
}
const latest = () => agents.at(-1)!;
const lastCall = () => latest().calls.at(-1)!.call;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'debug').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  agents.length = 0;
  track.stop.mockReset();
  track.enabled = true;
});

it('dials the same room again after a loss, with the same live tracks, and is as muted as before', async () => {
  const { session } = open();
  latest().emit('registered');
  const call = session.call();
  session.mute({ audio: true });
  lastCall().emit('confirmed');
  await call;
  expect(lastCall().mute).toHaveBeenCalledWith({ audio: true, video: false });

  const lost = latest();
  lost.emit('disconnected', {});
  // What the stopped agent still reports starts no second attempt.
  lost.emit('unregistered', {});
  lost.emit('disconnected', {});
  expect(lost.isStopped).toBe(true);
  vi.advanceTimersByTime(2000);
  expect(agents).toHaveLength(2);

  latest().emit('registered');
  expect(latest().calls).toMatchObject([{ room: '1001', options: { mediaStream: stream } }]);
  lastCall().emit('confirmed');
  expect(lastCall().mute).toHaveBeenCalledWith({ audio: true, video: false });
  expect(track.stop).not.toHaveBeenCalled();
});

it.each<[string, (session: SIPSession) => void]>([
  ['broke', () => latest().emit('disconnected', {})],
  ['was dead when its session was given up', (session) => void session.disconnect()],
])('ends a call whose socket %s over the next one to the same server, once', (_, lose) => {
  const send = vi.fn(() => true);
  function register(url: string) {
    const socket = { url, via_transport: 'WS', send } as unknown as Socket;
    const { session } = open('1001', stream, { ...conferenceProfile(), createSocket: () => socket });
    latest().emit('registered');
    return session;
  }
  const session = register('ws://media/sip');
  session.call().catch(() => {});
  const headers: Record<string, string> = {
    Contact: '<sip:1001@media:5066;transport=ws>;expires=60',
    From: '<sip:anna@media>;tag=ours',
    To: '<sip:1001@media>;tag=theirs',
    'Call-ID': 'first',
  };
  const response = { getHeader: (name: string) => headers[name], getHeaders: () => [] };
  lastCall().emit('accepted', { originator: 'remote', response });
  lose(session);
  register('ws://other/sip');
  expect(send).not.toHaveBeenCalled();
  register('ws://media/sip');
  register('ws://media/sip');
  expect(send).toHaveBeenCalledTimes(1);
  const [firstLine, ...lines] = (send.mock.calls as unknown as string[][])[0]![0]!.split('\r\n');
  expect(firstLine).toBe('BYE sip:1001@media:5066;transport=ws SIP/2.0');
  expect(lines).toEqual(
    expect.arrayContaining([
      expect.stringContaining('Via: SIP/2.0/WS '),
      `From: ${headers['From']}`,
      `To: ${headers['To']}`,
      'Call-ID: first',
    ]),
  );
});

it('gives up a line on which nobody answers, and begins another', () => {
  inCall();
  lastCall().emit('ended', {});
  vi.advanceTimersByTime(2000);
  const silent = latest();
  vi.advanceTimersByTime(17_000);
  expect([silent.isStopped, agents.length]).toEqual([true, 3]);
  // On a bad line both steps take their time.
  vi.advanceTimersByTime(10_000);
  latest().emit('connected');
  vi.advanceTimersByTime(10_000);
  latest().emit('registered');
  vi.advanceTimersByTime(60_000);
  expect([latest().isStopped, agents.length, latest().calls.length]).toEqual([false, 3, 1]);
});

it.each([
  ['an incompatible description', { cause: 'Incompatible SDP' }],
  ['a room that is gone', { cause: 'Rejected', message: { reason_phrase: 'Gone' } }],
])('gives up after %s', async (_, event) => {
  const { session } = open();
  latest().emit('registered');
  const call = session.call();
  lastCall().emit('failed', event);
  await expect(call).rejects.toThrow();
  vi.advanceTimersByTime(60_000);
  expect(agents).toHaveLength(1);
});

it('ends at once while it still connects, and switches off what it would have sent', async () => {
  const { session } = open();
  latest().emit('registered');
  const call = session.call();
  void session.disconnect();
  await expect(call).rejects.toMatchObject({ name: 'AbortError' });
  expect(track.stop).toHaveBeenCalled();
  latest().emit('disconnected', {});
  vi.advanceTimersByTime(60_000);
  expect(agents).toHaveLength(1);
  await expect(session.call()).rejects.toThrow('Session is missing room or is already closed');
});

it('takes a refused account as final, and a registration cut off as a loss', () => {
  const lost = open();
  latest().emit('registrationFailed', { response: null });
  expect(lost.error).not.toHaveBeenCalled();
  vi.advanceTimersByTime(2000);
  expect(agents).toHaveLength(2);

  latest().emit('registrationFailed', { response: { status_code: 403 } });
  expect(lost.error).toHaveBeenCalledWith('SIP: REGISTRATION FAILED', lost.session);
  vi.advanceTimersByTime(60_000);
  expect(agents).toHaveLength(2);
});

it.each([
  ['a camera', {}, false],
  ['a shared screen', { isScreenStream: true }, true],
  ['a stream of the shell', { isExternal: true }, true],
])('leaves to the next session only what that could not open again: %s', (_, marks, isKept) => {
  const sent = createStream(marks);
  open('1001', sent);
  latest().emit('registrationFailed', { response: { status_code: 403 } });
  expect(sent.active).toBe(isKept);
});

function inCall() {
  const opened = open();
  latest().emit('registered');
  void opened.session.call();
  lastCall().emit('confirmed');
  return opened;
}

it('is heard after an unmute, also when the call that was muted is lost', () => {
  const { session } = inCall();
  session.mute({ audio: true });
  lastCall().emit('ended', {});
  expect(track.enabled).toBe(false);
  session.unmute({ audio: true });
  expect(track.enabled).toBe(true);
});

it.each<[how: string, states: string[], time: number, isLost: boolean, tells?: string]>([
  ['stays disconnected', ['disconnected'], 2000, true],
  ['fails', ['failed'], 2000, true],
  ['never connects', ['connecting'], 10_000, true],
  ['recovers by itself', ['disconnected', 'connected'], 60_000, false],
  ['never gets beyond its checks on an iPhone', ['checking'], 10_000, true, 'iceconnectionstatechange'],
])('dials again only when the media path is lost: it %s', (_, states, time, isLost, tells) => {
  inCall();
  const { connection } = lastCall();
  for (const state of states) {
    connection.connectionState = state;
    connection.dispatchEvent(new Event(tells ?? 'connectionstatechange'));
  }
  vi.advanceTimersByTime(time - 1);
  expect(latest().isStopped).toBe(false);
  vi.advanceTimersByTime(2);
  expect(agents).toHaveLength(isLost ? 2 : 1);
});

it('sends its offer after 10 seconds at the latest, also while a TURN server is silent', () => {
  const { session } = open();
  latest().emit('registered');
  void session.call();
  const ready = vi.fn();
  lastCall().emit('icecandidate', {
    candidate: { candidate: 'candidate:1 1 udp 1 10.0.0.1 9 typ host' },
    ready,
  });
  vi.advanceTimersByTime(9999);
  expect(ready).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(ready).toHaveBeenCalledOnce();
});

it.each([
  [undefined, 2000],
  ['0', 2000],
  ['30 (busy);duration=60', 30_000],
])(
  'keeps its call while the registrar is overloaded (Retry-After: %s), until it is refused',
  (after, pause) => {
    const { session } = inCall();
    const overloaded = { response: { status_code: 503, getHeader: () => after } };
    latest().emit('registrationFailed', overloaded);
    latest().emit('unregistered', overloaded);
    vi.advanceTimersByTime(pause - 1);
    expect(latest().register).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(latest().register).toHaveBeenCalledOnce();
    latest().emit('registered');
    expect(agents).toMatchObject([{ isStopped: false, calls: [{ room: '1001' }] }]);

    latest().emit('registrationFailed', { response: { status_code: 403 } });
    expect(session.closed.aborted).toBe(true);
  },
);

it('takes an overloaded registrar as a loss between two calls', () => {
  const { session } = inCall();
  lastCall().emit('ended', {});
  vi.advanceTimersByTime(2000);
  latest().emit('registrationFailed', { response: { status_code: 503 } });
  vi.advanceTimersByTime(2000);
  expect(agents).toHaveLength(3);
  expect(session.closed.aborted).toBe(false);
});

it('does not wait for other media of a call that ended meanwhile', async () => {
  const { session } = open();
  latest().emit('registered');
  void session.call();
  lastCall().emit('confirmed');
  await expect(session.setConfiguration({ quality: 'LTE' })).rejects.toThrow('RENEGOTIATION FAILED');
});

it('still holds the former media when the server did not take the new ones', async () => {
  const { session } = open();
  latest().emit('registered');
  const call = session.call();
  lastCall().emit('confirmed');
  await call;
  const other = { ...session.configuration.media, stream: createStream() };
  await expect(session.setConfiguration({ media: other })).rejects.toThrow();
  expect(session.configuration.media.stream).toBe(stream);
  lastCall().renegotiate = (_, done) => {
    queueMicrotask(done);
    return true;
  };
  await session.setConfiguration({ media: other });
  expect(session.configuration.media.stream).toBe(other.stream);
});

it('does not dial without a room', async () => {
  const { session } = open('0');
  latest().emit('registered');
  await expect(session.call()).rejects.toThrow('Session is missing room or is already closed');
  expect(latest().calls).toHaveLength(0);
});

it('on glasses disables what it no longer sends, and reads from its tracks what is muted', async () => {
  const { session } = open('1001', stream, conferenceProfile({ isSmartGlasses: true }));
  expect(session.isMuted()).toEqual({ audio: false, video: true });
  track.enabled = false;
  expect(session.isMuted().audio).toBe(true);
  session.unmute({ audio: true });
  await session.setConfiguration({ media: { audio: false, video: false, stream: false } });
  expect([track.enabled, track.stop.mock.calls]).toEqual([false, []]);
});

it('passes tones to a call only, and dials its first room also after that was cleared', () => {
  const { session } = open();
  session.sendDTMF('1');
  session.clearRoom();
  latest().emit('registered');
  void session.call();
  session.sendDTMF('2#', { duration: 200 });
  expect(latest().calls).toMatchObject([{ room: '1001' }]);
  expect(lastCall().sendDTMF.mock.calls).toEqual([['2#', { duration: 200 }]]);
});
