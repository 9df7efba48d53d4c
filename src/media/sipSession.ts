import type JsSIP from 'jssip';
import type { EndEvent, IceCandidateEvent, RTCSession } from 'jssip/lib/RTCSession';
import type { UA, UAEventMap } from 'jssip/lib/UA';

import type { MediaType } from '../protocol/conference.ts';
import { hideStreams, receivedStream, sendStream, showStreams } from './callMedia.ts';
import { watchMediaPath } from './mediaPath.ts';
import { applyQualityBitrates, rewriteLocalSdp } from './sdp.ts';
import type { MediaConfiguration, ServerConfiguration } from './sipConfiguration.ts';
import { stopTracks, type MarkedStream } from './streams.ts';
import { createTrafficMeter, type Traffic } from './trafficMeter.ts';

const RECONNECT_DELAY = 2000;
const ICE_GATHERING_TIME = 2000;
/** In seconds. FreeSWITCH refuses the library's own 90. */
const SESSION_EXPIRES = 1800;
const REGISTRATION_FAILED = 'SIP: REGISTRATION FAILED';
const RENEGOTIATION_FAILED = 'SIP CALL: SDP RENEGOTIATION FAILED';

/** What a session reports, with its words in the log. */
const STRINGS = {
  connected: 'SIP: CONNECTED',
  registered: 'SIP: REGISTERED',
  unregistered: 'SIP: UNREGISTERED',
  disconnected: 'SIP: DISCONNECTED',
  connecting: 'SIP CALL: CONNECTING',
  'ice-gathering': 'ICE CANDIDATE',
  sdp: 'SIP CALL: SDP',
  progress: 'SIP CALL: IN PROGRESS',
  accepted: 'SIP CALL: ACCEPTED',
  confirmed: 'SIP CALL: CONFIRMED',
  renegotiated: 'SIP CALL: RENEGOTIATED SDP',
  failed: 'SIP CALL: FAILED',
  ended: 'SIP CALL: ENDED',
  'critical-error': 'SIP CALL: REFUSED FOR GOOD',
  'disconnected-intentional': 'SIP: DISCONNECTED INTENTIONALLY',
} as const;

type SessionReport = keyof typeof STRINGS;
export type SipLibrary = Pick<typeof JsSIP, 'UA' | 'WebSocketInterface'>;

interface Callbacks {
  success?: (session: SIPSession) => void;
  error?: (text: string, session: SIPSession) => void;
}

type Listener = (state: SessionReport) => void;
type Kinds = Partial<Record<MediaType, boolean>>;
type Loss = Partial<Pick<EndEvent, 'cause' | 'message'>>;

/** Answers after which it makes no sense to dial again. */
function isCritical({ cause, message }: Loss): boolean {
  const reason = message && 'reason_phrase' in message ? message.reason_phrase : '';
  return (
    cause === 'Incompatible SDP' ||
    cause === 'Unavailable' ||
    reason === 'Not Acceptable Here' ||
    reason === 'Gone'
  );
}

const isServerTrouble = ({ status_code }: { status_code: number }) => status_code >= 500 && status_code < 600;

/** An overloaded server may name the seconds for which it wants to be left alone. */
function pauseAfter(response: { getHeader(name: string): string }): number {
  const asked = Number.parseInt(response.getHeader('Retry-After')) * 1000 || 0;
  return Math.max(RECONNECT_DELAY, asked);
}

/**
 * Carries one media type between this client and a room of the media server, with one SIP account.
 * After a loss it dials again by itself, until `disconnect` or an answer that is final.
 */
export class SIPSession {
  state: SessionReport | 'created' = 'created';
  content = 'none';
  configuration: MediaConfiguration;

  readonly #server: ServerConfiguration;
  readonly #callbacks: Callbacks;
  readonly #library: SipLibrary;
  readonly #listeners = new Set<Listener>();
  readonly #life = new AbortController();
  readonly #muted = { audio: false, video: false };
  #agent?: UA;
  #internalsession?: RTCSession;
  #nextAttempt?: ReturnType<typeof setTimeout>;
  #hasRegistered = false;
  #isCalling = false;
  #remoteStream?: MediaStream;
  #readTraffic = createTrafficMeter();

  constructor(
    mediaConfiguration: MediaConfiguration,
    serverConfiguration: ServerConfiguration,
    callbacks: Callbacks,
    library: SipLibrary,
  ) {
    this.configuration = mediaConfiguration;
    this.#server = serverConfiguration;
    this.#callbacks = callbacks;
    this.#library = library;
    globalThis.addEventListener?.('pagehide', () => this.#agent?.terminateSessions(), {
      signal: this.#life.signal,
    });
    this.#start();
  }

  /** Ends as soon as the session is over; its last reports come seconds later. */
  get closed(): AbortSignal {
    return this.#life.signal;
  }

  /** Tells of every report until the returned function is called. */
  onStateChange(listener: Listener): () => void {
    this.#listeners.add(listener);
    return () => {
      this.#listeners.delete(listener);
    };
  }

  getUserAgentCredentials(): { userName: string } {
    return { userName: this.#server.ua.uri.replace(/^sip:|@.*$/g, '') };
  }

  getConnection(): RTCPeerConnection | null {
    return this.#internalsession?.connection ?? null;
  }

  /** What the media server sends. */
  getRemoteStream(): MediaStream | undefined {
    return this.#remoteStream;
  }

  /** Dials the room. Fails once the session is over; until then a loss only makes it take longer. */
  async call(): Promise<void> {
    const { room } = this.configuration;
    if (!room || room === '0' || this.#life.signal.aborted) {
      void this.disconnect();
      throw new Error('Session is missing room or is already closed');
    }
    const confirmed = this.#until('confirmed');
    this.#isCalling = true;
    // Between two attempts the next registration dials.
    if (this.#agent?.isRegistered()) this.#dial(this.#agent);
    await confirmed;
  }

  /** Ends the session for good and switches off the camera or microphone that it sent. */
  disconnect(): Promise<void> {
    return this.#close();
  }

  async #close(failure?: Error): Promise<void> {
    const agent = this.#agent;
    const isStopped = this.#life.signal.aborted || !agent;
    this.#life.abort(failure);
    clearTimeout(this.#nextAttempt);
    const sent: MarkedStream | false = this.configuration.media.stream;
    // The next session can open a device again, but no screen or stream that the person chose.
    if (sent && !sent.isScreenStream && !sent.isExternal) stopTracks(sent);
    hideStreams(this.configuration, this.#remoteStream);
    if (isStopped) return;
    const stopped = new Promise<void>((resolve) => agent.on('disconnected', () => resolve()));
    this.#stop(agent);
    await stopped;
    this.#report('disconnected-intentional');
  }

  /** Goes on with other media. Without a call the next one uses them. */
  async setConfiguration(
    mediaConfiguration: Partial<MediaConfiguration>,
    { unmute = false } = {},
  ): Promise<void> {
    if (this.#internalsession?.isInProgress()) await this.#until('confirmed');
    const call = this.#internalsession;
    if (call && !call.isReadyToReOffer()) throw new Error(RENEGOTIATION_FAILED);
    const former = this.configuration.media.stream as MarkedStream | false;
    this.configuration = { ...this.configuration, ...mediaConfiguration };
    const { media, rtcOfferConstraints } = this.configuration;
    if (former && former !== media.stream && !former.isExternal) stopTracks(former);
    if (call) {
      await sendStream(call.connection, media.stream);
      // The call may have ended while the tracks changed.
      const isAsked = call.renegotiate({ rtcOfferConstraints }, () => {
        this.#showStreams();
        this.#report('renegotiated');
      });
      if (!isAsked) throw new Error(RENEGOTIATION_FAILED);
      await this.#until('renegotiated', 'ended', 'failed', 'unregistered', 'disconnected');
    }
    if (unmute) this.unmute({ audio: true, video: true });
  }

  isMuted(): Record<MediaType, boolean> {
    return { ...this.#muted };
  }

  /** Silent at once, and still so after the next reconnection. */
  mute(kinds: Kinds): void {
    for (const kind of ['audio', 'video'] as const) if (kinds[kind]) this.#muted[kind] = true;
    this.#internalsession?.mute(this.#muted);
  }

  unmute(kinds: Kinds): void {
    for (const kind of ['audio', 'video'] as const) if (kinds[kind]) this.#muted[kind] = false;
    this.#internalsession?.unmute(kinds);
    // A call undoes only its own mute, not that of a lost one.
    const { stream } = this.configuration.media;
    for (const track of stream ? stream.getTracks() : [])
      if (kinds[track.kind as MediaType]) track.enabled = true;
  }

  async getStats(): Promise<Traffic> {
    const connection = this.getConnection();
    const report = await connection?.getStats();
    if (!report || connection !== this.getConnection()) throw new Error('No session available');
    return this.#readTraffic(report);
  }

  #report(state: SessionReport): void {
    this.state = state;
    // Names only: the events hold passwords and whole messages.
    console.debug(`[${this.content}|${this.configuration.room || 'none'}] ${STRINGS[state]}`);
    for (const listener of [...this.#listeners]) listener(state);
  }

  #until(wanted: SessionReport, ...failures: SessionReport[]): Promise<void> {
    const { signal } = this.#life;
    return new Promise((resolve, reject) => {
      const settle = (end: () => void) => {
        stop();
        signal.removeEventListener('abort', leave);
        end();
      };
      const leave = () => settle(() => reject(signal.reason));
      const stop = this.onStateChange((state) => {
        if (state === wanted) settle(resolve);
        if (state === 'critical-error' || failures.includes(state)) {
          settle(() => reject(new Error(STRINGS[state])));
        }
      });
      signal.addEventListener('abort', leave);
    });
  }

  #start(): void {
    const { ua, wss } = this.#server;
    const agent = new this.#library.UA({
      uri: ua.uri,
      password: ua.password,
      // The library takes a server's refresh of a watcher's call ("sendonly") for a hold.
      session_timers_force_refresher: true,
      sockets: [new this.#library.WebSocketInterface(wss)],
    });
    this.#agent = agent;
    /** A stopped agent still speaks for two seconds; nobody listens to it any more. */
    const on = <Name extends keyof UAEventMap>(
      name: Name,
      hear: (event: Parameters<UAEventMap[Name]>[0]) => void,
    ) =>
      agent.on(name, ((event: Parameters<UAEventMap[Name]>[0]) => {
        if (this.#agent === agent) hear(event);
      }) as UAEventMap[Name]);
    const lose = (state: SessionReport) => {
      this.#report(state);
      this.#reconnect();
    };

    on('connected', () => this.#report('connected'));
    on('registered', () => {
      this.#report('registered');
      if (!this.#hasRegistered) {
        this.#hasRegistered = true;
        this.#callbacks.success?.(this);
      }
      if (this.#isCalling && !this.#internalsession) this.#dial(agent);
    });
    on('registrationFailed', ({ response }) => {
      if (!response) return lose('unregistered');
      console.error(REGISTRATION_FAILED, response.status_code);
      if (!this.#hasRegistered || !isServerTrouble(response)) {
        this.#callbacks.error?.(REGISTRATION_FAILED, this);
        return void this.#close(new Error(REGISTRATION_FAILED));
      }
      if (!this.#internalsession?.isEstablished()) return lose('unregistered');
      // A call that stands needs no registration.
      this.#later(() => agent.register(), pauseAfter(response));
    });
    on('newRTCSession', ({ originator, session }) => {
      this.#follow(session);
      if ((originator as string) === 'remote') session.answer(this.#callOptions());
    });
    on('unregistered', ({ response }) => {
      if (!response || !isServerTrouble(response)) lose('unregistered');
    });
    on('disconnected', () => lose('disconnected'));
    agent.start();
  }

  #stop(agent: UA): void {
    agent.terminateSessions();
    agent.stop();
  }

  /** Local tracks run on, so that the new call has sound and picture at once. */
  #reconnect(loss: Loss = {}, delay = RECONNECT_DELAY): void {
    const agent = this.#agent;
    if (!agent || this.#life.signal.aborted) return;
    if (isCritical(loss)) {
      this.#report('critical-error');
      void this.#close(new Error(STRINGS['critical-error']));
      return;
    }
    this.#agent = undefined;
    this.#internalsession = undefined;
    this.#readTraffic = createTrafficMeter();
    this.#stop(agent);
    this.state = 'created';
    this.#later(() => this.#start(), delay);
  }

  /** One attempt waits at a time. */
  #later(attempt: () => void, delay: number): void {
    clearTimeout(this.#nextAttempt);
    this.#nextAttempt = setTimeout(attempt, delay);
  }

  #callOptions() {
    const { media, rtcOfferConstraints } = this.configuration;
    return {
      mediaConstraints: { audio: media.audio, video: media.video },
      mediaStream: media.stream || undefined,
      rtcOfferConstraints,
      pcConfig: this.#server.ua.pcConfig,
      sessionTimersExpires: SESSION_EXPIRES,
    };
  }

  #dial(agent: UA): void {
    agent.call(this.configuration.room, this.#callOptions());
    this.#showStreams();
  }

  #follow(call: RTCSession): void {
    this.#internalsession = call;
    const isCurrent = () => this.#internalsession === call;
    let isCutting = false;

    for (const name of ['connecting', 'progress', 'accepted'] as const) {
      call.on(name, () => isCurrent() && this.#report(name));
    }
    call.on('sdp', (event) => {
      const { quality, codecs, media } = this.configuration;
      const excluded = codecs?.exclude ?? ['VP8', 'VP9'];
      event.sdp =
        (event.originator as string) === 'local'
          ? rewriteLocalSdp(event.sdp, { excluded, isSending: Boolean(media.stream), quality })
          : applyQualityBitrates(event.sdp, quality);
      if (isCurrent()) this.#report('sdp');
    });
    call.on('icecandidate', ({ candidate, ready }: IceCandidateEvent) => {
      if (isCutting || !['srflx', 'relay'].includes(candidate.type ?? '')) return;
      isCutting = true;
      this.#report('ice-gathering');
      setTimeout(ready, this.configuration.iceTimeout || ICE_GATHERING_TIME);
    });
    call.on('confirmed', () => {
      if (!isCurrent()) return;
      // The library waits for an ICE state that Chromium never reaches.
      const stopWatching = watchMediaPath(call.connection, () => {
        this.#report('ended');
        // The wait for the path was the pause.
        this.#reconnect({}, 0);
      });
      call.once('ended', stopWatching);
      call.mute(this.#muted);
      this.#showStreams();
      this.#report('confirmed');
    });
    for (const name of ['failed', 'ended'] as const) {
      call.on(name, (event) => {
        if (!isCurrent()) return;
        this.#report(name);
        this.#reconnect(event);
      });
    }
  }

  #showStreams(): void {
    this.#remoteStream = receivedStream(this.getConnection());
    showStreams(this.configuration, this.#remoteStream);
  }
}

export const loadSipLibrary = () => import('jssip');

/** A session that has registered. Ending `signal` ends it, also while it still connects. */
export async function SIPPromiseSession({
  mediaConfiguration,
  serverConfiguration,
  signal,
}: {
  mediaConfiguration: MediaConfiguration;
  serverConfiguration: ServerConfiguration;
  signal: AbortSignal;
}): Promise<SIPSession> {
  const { default: library } = await loadSipLibrary();
  signal.throwIfAborted();
  return new Promise((resolve, reject) => {
    const session = new SIPSession(
      mediaConfiguration,
      serverConfiguration,
      { success: resolve, error: (text) => reject(new Error(text)) },
      library,
    );
    signal.addEventListener('abort', () => {
      void session.disconnect();
      reject(signal.reason);
    });
  });
}
