// @vitest-environment happy-dom
import { EventEmitter } from 'node:events';

import { afterEach, expect, it, vi } from 'vitest';

import type { SipLibrary } from '../media/sipSession.ts';
import { createAudioCall } from './callFS.ts';
import { waitForHostBridge, type ConnectionRecord } from './hostBridge.ts';
import { connectToSpeaker } from './speaker.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const record: ConnectionRecord = {
  Freeswitch: { Hostname: 'media', Username: 'sound,picture', Password: 'first,second', Port: 7443 },
  TurnServers: [{ Hostname: 'turn:relay', Port: '3478', Username: 'u', Password: 'w' }],
  AudioRoomNumber: 1001,
  isAudioMuted: false,
  hostname: 'https://platform',
};

function setUp() {
  vi.spyOn(console, 'log').mockReturnValue();
  const agents: Agent[] = [];
  class Agent extends EventEmitter {
    session = new EventEmitter();
    settings: object;
    start = vi.fn();
    terminateSessions = () => this.session.emit('ended');
    call = vi.fn(() => this.emit('newRTCSession', { session: this.session }));
    constructor(settings: object) {
      super();
      this.settings = settings;
      agents.push(this);
    }
  }
  const library = { UA: Agent, WebSocketInterface: URL } as unknown as SipLibrary;
  return { agents, call: createAudioCall(library, () => {}) };
}

it('registers securely with the first account, and dials again only when its call is lost', () => {
  const { agents, call } = setUp();
  call.connectToFS(record);
  const agent = agents[0]!;
  expect(agent.settings).toMatchObject({
    uri: 'sip:sound@media',
    password: 'first',
    sockets: [new URL('wss://media')],
  });
  agent.emit('registered');
  agent.emit('registered');
  expect(agent.call.mock.calls).toMatchObject([
    [
      'sip:1001@media',
      { pcConfig: { iceServers: [{ urls: 'turn:relay:3478', username: 'u', credential: 'w' }] } },
    ],
  ]);
  agent.emit('disconnected');
  agent.emit('registered');
  expect(agent.call).toHaveBeenCalledTimes(2);
});

it('keeps a mute that comes between a lost call and the next', () => {
  const { agents, call } = setUp();
  call.connectToFS(record);
  const agent = agents[0]!;
  agent.emit('registered');
  agent.emit('disconnected');
  call.muteAudio();
  const track = { enabled: true };
  agent.session = Object.assign(new EventEmitter(), {
    mute() {},
    connection: { getSenders: () => [{ track }], addEventListener() {} },
  });
  agent.emit('registered');
  agent.session.emit('connecting');
  expect(track.enabled).toBe(false);
});

it('makes no call without a server, and takes no mute without a call', () => {
  const { agents, call } = setUp();
  const complain = vi.spyOn(console, 'error').mockReturnValue();
  call.connectToFS({ ...record, Freeswitch: { Hostname: '', Username: ',', Password: ',', Port: '443' } });
  call.muteAudio();
  expect([agents, call.isAudioMuted(), complain.mock.calls.length]).toEqual([[], false, 1]);
});

it.each([
  ['at the next look', false, 500],
  ['as soon as it tells', true, 0],
])('greets and hears a late host %s, and once', (_, tells, time) => {
  vi.useFakeTimers();
  const postMessage = vi.fn();
  const hear = vi.fn();
  waitForHostBridge(hear);
  vi.advanceTimersByTime(2500);
  vi.stubGlobal('arHost', Object.assign(new EventTarget(), { postMessage }));
  if (tells) dispatchEvent(new Event('arhostready'));
  vi.advanceTimersByTime(time);
  expect(postMessage.mock.calls).toEqual([[{ type: 'ready' }]]);

  dispatchEvent(new Event('arhostready'));
  vi.advanceTimersByTime(60_000);
  (globalThis as any).arHost.dispatchEvent(new MessageEvent('message', { data: '{"type":"mute"}' }));
  expect(hear.mock.calls).toEqual([[{ type: 'mute' }]]);
  expect(postMessage).toHaveBeenCalledOnce();
});

it('replaces a speaker path that the phone has suspended, as loud as before', () => {
  const contexts: Context[] = [];
  class Context extends EventTarget {
    state = 'running';
    louder = { gain: { value: 1 }, connect() {} };
    createGain = () => this.louder;
    createMediaStreamSource = () => ({ connect: () => this.louder });
    close = () => (this.state = 'closed');
    constructor() {
      super();
      contexts.push(this);
    }
  }
  vi.stubGlobal('AudioContext', Context);
  connectToSpeaker(new MediaStream(), 10, new AbortController().signal);
  Object.assign(contexts[0]!, { state: 'suspended' }).dispatchEvent(new Event('statechange'));
  expect(contexts.map(({ state, louder }) => [state, louder.gain.value])).toEqual([
    ['closed', 10],
    ['running', 10],
  ]);
});
