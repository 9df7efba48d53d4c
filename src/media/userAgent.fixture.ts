import { EventEmitter } from 'node:events';

import { vi } from 'vitest';

import type { SipLibrary } from './sipSession.ts';

interface CallOptions {
  mediaStream?: MediaStream;
}

class Call extends EventEmitter {
  readonly options: CallOptions;
  #bytes = 0;
  /** Something always comes through. */
  connection = Object.assign(new EventTarget(), {
    connectionState: 'connected',
    getTransceivers: () => [],
    getStats: async () => new Map([['', { type: 'transport', bytesReceived: ++this.#bytes }]]),
  });
  constructor(options: CallOptions) {
    super();
    this.options = options;
  }
  isEstablished = () => true;
  mute = vi.fn(({ audio }) => {
    for (const track of this.options.mediaStream?.getTracks() ?? []) track.enabled &&= !audio;
  });
  unmute = vi.fn();
  sendDTMF = vi.fn();
  isInProgress = () => false;
  isReadyToReOffer = () => true;
  renegotiate: (offer: unknown, done: () => void) => boolean = () => false;
}

/** A user agent that does nothing by itself: the test plays the media server. */
export class Agent extends EventEmitter {
  calls: { room: string; call: Call; options: CallOptions }[] = [];
  isStopped = false;
  start() {}
  register = vi.fn();
  isRegistered = () => true;
  terminateSessions() {
    for (const { call } of this.calls) call.emit('ended', {});
  }
  stop() {
    this.isStopped = true;
  }
  call(room: string, options: CallOptions) {
    const call = new Call(options);
    this.calls.push({ room, call, options });
    this.emit('newRTCSession', { originator: 'local', session: call });
  }
}

/** Its media server registers everybody, and takes every call and every change of it at once. */
export class WelcomeAgent extends Agent {
  override start() {
    queueMicrotask(() => this.emit('registered'));
  }
  override call(room: string, options: CallOptions) {
    super.call(room, options);
    const { call } = this.calls.at(-1)!;
    call.renegotiate = (_, done) => {
      queueMicrotask(done);
      return true;
    };
    queueMicrotask(() => call.emit('confirmed'));
  }
}

/** The library with such agents. All that were made join `agents`. */
export const fakeLibrary = (Kind: typeof Agent, agents: Agent[]) =>
  ({
    UA: class extends Kind {
      constructor() {
        super();
        agents.push(this);
      }
    },
    WebSocketInterface: EventEmitter,
  }) as unknown as SipLibrary;
