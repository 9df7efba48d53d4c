import type JsSIP from 'jssip';
import type { DTMFOptions, IceCandidateEvent, RTCSession } from 'jssip/lib/RTCSession';
import type { UA, UAEventMap } from 'jssip/lib/UA';

import type { MediaType } from '../protocol/conference.ts';
import { loadCode } from '../shared/loadCode.ts';
import { enableTracks, hideStreams, sendKeyFrame, sendStream } from './callMedia.ts';
import { endLostCalls } from './lostCalls.ts';
import { watchMediaPath } from './mediaPath.ts';
import type { MediaConfiguration, ServerConfiguration } from './sipConfiguration.ts';
import { LONGEST_SEARCH, SESSION_EXPIRES } from './sipLimits.ts';
import { filled, logCall, STRINGS, wordsForOffer, wordsForStreams } from './sipLog.ts';
import { conferenceProfile, NO_SESSION, type SipProfile } from './sipProfile.ts';
import {
  askedPause,
  isCritical,
  isServerTrouble,
  REPORTS,
  type Loss,
  type SessionReport,
} from './sipReports.ts';
import { isIrreplaceable, stopTracks, type MarkedStream } from './streams.ts';
import type { Traffic } from './trafficMeter.ts';

const RECONNECT_DELAY = 2000;
/**
 * In ms. An attempt in which the server is silent for so long is given up, and the next one begins. The library itself
 * would wait for as long as the browser does.
 */
const LONGEST_SILENCE = 15_000;
const { REGISTRATION_FAILED, CALL_RENEGOTIATED_SDP_FAILED: RENEGOTIATION_FAILED } = STRINGS;

export type SipLibrary = Pick<typeof JsSIP, 'UA' | 'WebSocketInterface'>;

interface Callbacks<Stats> {
  success?: (session: SIPSession<Stats>) => void;
  error?: (text: string, session: SIPSession<Stats>) => void;
}

/** "ice-gathering" brings its candidate, "failed" and "ended" their cause. */
export type SessionListener = (state: SessionReport, candidate?: RTCIceCandidate, cause?: string) => void;
type Kinds = Partial<Record<MediaType, boolean>>;

/**
 * Carries one media type between this client and a room of the media server, with one SIP account.
 * After a loss it dials again by itself, until `disconnect` or an answer that is final.
 */
export class SIPSession<Stats = Traffic> {
  state: SessionReport | 'created' = 'created';
  content = 'none';
  configuration: MediaConfiguration;

  readonly #room: string;
  readonly #profile: SipProfile<Stats>;
  readonly #server: ServerConfiguration;
  readonly #callbacks: Callbacks<Stats>;
  readonly #library: SipLibrary;
  readonly #listeners = new Set<SessionListener>();
  readonly #life = new AbortController();
  readonly #muted = { audio: false, video: false };
  #agent?: UA;
  #internalsession?: RTCSession;
  #nextAttempt?: ReturnType<typeof setTimeout>;
  #hasRegistered = false;
  #isCalling = false;
  #remoteStream?: MediaStream;
  #readStats: (connection: RTCPeerConnection | null) => Promise<Stats>;
  #isFallback: boolean;

  constructor(
    mediaConfiguration: MediaConfiguration,
    serverConfiguration: ServerConfiguration,
    callbacks: Callbacks<Stats>,
    { library, profile }: { library: SipLibrary; profile: SipProfile<Stats> },
  ) {
    this.configuration = { codecs: { include: [], exclude: profile.excludedCodecs }, ...mediaConfiguration };
    this.#room = mediaConfiguration.room;
    this.#profile = profile;
    this.#readStats = profile.createMeter();
    this.#isFallback = profile.isFallback;
    this.#fallBackForSound();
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
  onStateChange(listener: SessionListener): () => void {
    this.#listeners.add(listener);
    return () => {
      this.#listeners.delete(listener);
    };
  }

  getUserAgentCredentials(): { userName: string } {
    return { userName: this.#server.ua.uri.replace(/^sip:|@.*$/g, '') };
  }

  sendDTMF(tones: string | number, options?: DTMFOptions): void {
    if (this.#internalsession?.isEstablished()) this.#internalsession.sendDTMF(tones, options);
  }

  /** Clears the configuration only: the session still dials its room. */
  clearRoom(): void {
    this.configuration = { ...this.configuration, room: '' };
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
    const room = this.#room;
    if (!room || room === '0' || this.#life.signal.aborted) {
      void this.disconnect();
      throw new Error('Session is missing room or is already closed');
    }
    const confirmed = this.#until('confirmed');
    this.#isCalling = true;
    // Without a registration, the call waits for the next one.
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
    if (sent && !isIrreplaceable(sent)) stopTracks(sent);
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
    const before = this.configuration;
    const former = before.media.stream as MarkedStream | false;
    this.configuration = { ...this.configuration, ...mediaConfiguration };
    this.#fallBackForSound();
    const { media, rtcOfferConstraints } = this.configuration;
    if (former && former !== media.stream && !(former.isExternal && this.#profile.sparesExternal)) {
      if (this.#isFallback) enableTracks(former, { audio: true, video: true }, false);
      else stopTracks(former);
    }
    if (call) {
      if (!media.stream) this.#log(STRINGS.SENDER_REMOVED_NOTHING_TO_SEND);
      await sendStream(call.connection, media.stream);
      // The call may have ended while the tracks changed.
      const isAsked = call.renegotiate({ rtcOfferConstraints }, () => {
        this.#showStreams();
        this.#report('renegotiated');
      });
      if (!isAsked) {
        // The media server still knows the former media. The next comparison finds that, and offers the new ones again.
        if (this.#internalsession === call) this.configuration = before;
        throw new Error(RENEGOTIATION_FAILED);
      }
      await this.#until('renegotiated', 'ended', 'failed', 'unregistered', 'disconnected');
    }
    if (unmute) this.unmute({ audio: true, video: true });
  }

  isMuted(): Record<MediaType, boolean> {
    if (!this.#isFallback) return { ...this.#muted };
    const tracks = this.#sentTracks().filter(({ enabled, readyState }) => enabled && readyState !== 'ended');
    const lacks = (type: MediaType) => !tracks.some(({ kind }) => kind === type);
    return { audio: lacks('audio'), video: lacks('video') };
  }

  /** Silent at once, and still so after the next reconnection. */
  mute(kinds: Kinds): void {
    this.#log(STRINGS.STREAMS_MUTE);
    for (const kind of ['audio', 'video'] as const) if (kinds[kind]) this.#muted[kind] = true;
    this.#internalsession?.mute(this.#muted);
    // This works before the call is up, too.
    enableTracks(this.configuration.media.stream, kinds, false);
  }

  unmute(kinds: Kinds): void {
    this.#log(STRINGS.STREAMS_UNMUTE);
    for (const kind of ['audio', 'video'] as const) if (kinds[kind]) this.#muted[kind] = false;
    this.#internalsession?.unmute(kinds);
    // A call undoes only its own mute, not that of a lost one.
    enableTracks(this.configuration.media.stream, kinds, true);
  }

  /** Sends a key frame for members who have just come: the media server may keep back their own request for seconds. */
  sendKeyFrame(): void {
    sendKeyFrame(this.getConnection()).catch((error: unknown) => console.warn('No key frame', error));
  }

  async getStats(): Promise<Stats> {
    const connection = this.getConnection();
    const stats = await this.#readStats(connection);
    if (connection !== this.getConnection()) throw new Error(NO_SESSION);
    return stats;
  }

  /** The tracks that the call sends: those of the configured stream, or those that the library has captured itself. */
  #sentTracks(): MediaStreamTrack[] {
    const { stream } = this.configuration.media;
    if (stream) return stream.getTracks();
    return (
      this.getConnection()
        ?.getSenders()
        .flatMap(({ track }) => track ?? []) ?? []
    );
  }

  #fallBackForSound(): void {
    const { audio, video } = this.configuration.media;
    if (!audio || video || this.#isFallback) return;
    this.#isFallback = true;
    this.#log(STRINGS.USING_AUDIO_FALLBACK);
  }

  /** Logs texts and never the library's events, which hold passwords and whole messages. */
  #log(...texts: string[]): void {
    for (const text of texts) this.#profile.log(`${this.content}|${this.configuration.room || 'none'}`, text);
  }

  #report(state: SessionReport, candidate?: RTCIceCandidate, cause?: string): void {
    this.state = state;
    if (!candidate) this.#log(REPORTS[state]);
    for (const listener of [...this.#listeners]) listener(state, candidate, cause);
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
          settle(() => reject(new Error(REPORTS[state])));
        }
      });
      signal.addEventListener('abort', leave);
    });
  }

  #start(): void {
    const { ua, wss } = this.#server;
    const socket = this.#profile.createSocket?.(this.#server) ?? new this.#library.WebSocketInterface(wss);
    const agent = new this.#library.UA({
      uri: ua.uri,
      password: ua.password,
      // The library takes a server's refresh of a watcher's call ("sendonly") for a hold.
      session_timers_force_refresher: true,
      sockets: [socket],
    });
    endLostCalls(agent, socket);
    this.#agent = agent;
    /**
     * Listens to this agent only as long as it is the present one: after `stop()` the library still sends events for two
     * seconds.
     */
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

    const wait = () => this.#later(() => lose('disconnected'), LONGEST_SILENCE);
    on('connected', () => {
      wait();
      this.#report('connected');
    });
    on('registered', () => {
      clearTimeout(this.#nextAttempt);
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
      // The running call goes on without a registration, so it is tried again later.
      this.#later(() => agent.register(), Math.max(RECONNECT_DELAY, askedPause(response)));
    });
    on('newRTCSession', ({ originator, session }) => {
      const isIncoming = (originator as string) === 'remote';
      logCall(session, isIncoming, (text) => this.#log(text));
      this.#follow(session);
      if (isIncoming) session.answer(this.#callOptions());
    });
    on('newMessage', () => this.#log(STRINGS.NEW_MESSAGE));
    on('sipEvent', () => this.#log(STRINGS.SIP_EVENT));
    on('unregistered', ({ response }) => {
      if (!response || !isServerTrouble(response)) lose('unregistered');
    });
    on('disconnected', () => lose('disconnected'));
    wait();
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
      void this.#close(new Error(REPORTS['critical-error']));
      return;
    }
    this.#agent = undefined;
    this.#internalsession = undefined;
    this.#readStats = this.#profile.createMeter();
    this.#log(STRINGS.RECONNECTING);
    this.#stop(agent);
    this.state = 'created';
    this.#later(() => this.#start(), delay);
  }

  /** Plans the next attempt, in place of one that still waits. */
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
    this.#log(filled(STRINGS.CALL_CALLING_ROOM, this.#room));
    agent.call(this.#room, this.#callOptions());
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
      const { sdp } = event;
      const isLocal = (event.originator as string) === 'local';
      event.sdp = this.#profile[isLocal ? 'rewriteLocal' : 'rewriteRemote'](sdp, this.configuration);
      if (isCurrent()) this.#report('sdp');
      if (isLocal) this.#log(...wordsForOffer(sdp, event.sdp, this.configuration));
    });
    call.on('icecandidate', ({ candidate, ready }: IceCandidateEvent) => {
      if (isCurrent()) this.#report('ice-gathering', candidate);
      // The first of these timers sends the offer; the others do nothing.
      setTimeout(ready, LONGEST_SEARCH);
      // The text tells its type, since not every host's candidate has one.
      if (isCutting || !/ typ (srflx|relay)/.test(candidate.candidate)) return;
      isCutting = true;
      this.#log(STRINGS.ICE_CANDIDATE);
      setTimeout(() => {
        ready();
        this.#log(STRINGS.ICE_CANDIDATE_STOPPED);
      }, this.#profile.iceTimeout(this.configuration));
    });
    call.on('confirmed', () => {
      if (!isCurrent()) return;
      // The library waits for an ICE state that Chromium never reaches.
      const stopWatching = watchMediaPath(call.connection, () => {
        this.#report('ended');
        // It has waited long enough for the path: the next attempt needs no pause.
        this.#reconnect({}, 0);
      });
      call.once('ended', stopWatching);
      call.mute(this.#muted);
      this.#showStreams();
      this.#report('confirmed');
      this.#log(...wordsForStreams(this.configuration, this.#remoteStream));
    });
    for (const name of ['failed', 'ended'] as const) {
      call.on(name, (event) => {
        if (!isCurrent()) return;
        // A call that is given up before it stands fails, too.
        if (name === 'failed' && !this.closed.aborted) console.error(STRINGS.CALL_FAILED, event.cause);
        this.#report(name, undefined, event.cause);
        this.#reconnect(event);
      });
    }
  }

  #showStreams(): void {
    this.#remoteStream = this.#profile.received(this.getConnection());
    this.#profile.show(this.configuration, this.#remoteStream);
  }
}

export const loadSipLibrary = () => loadCode(() => import('jssip'));

export interface SessionRequest {
  mediaConfiguration: MediaConfiguration;
  serverConfiguration: ServerConfiguration;
  /** Ends the session, also while it still connects. */
  signal?: AbortSignal;
  /** Hears every report, also those from before the session has registered. */
  onStateChange?: SessionListener;
}

/** A session that has registered. */
export async function openSession<Stats>(
  { mediaConfiguration, serverConfiguration, signal, onStateChange }: SessionRequest,
  profile: SipProfile<Stats>,
): Promise<SIPSession<Stats>> {
  const { default: library } = await loadSipLibrary();
  signal?.throwIfAborted();
  return new Promise((resolve, reject) => {
    const session = new SIPSession<Stats>(
      mediaConfiguration,
      serverConfiguration,
      { success: resolve, error: (text) => reject(new Error(text)) },
      { library, profile },
    );
    if (onStateChange) session.onStateChange(onStateChange);
    signal?.addEventListener('abort', () => {
      void session.disconnect();
      reject(signal.reason);
    });
  });
}

export const SIPPromiseSession = (request: SessionRequest, profile = conferenceProfile()) =>
  openSession(request, profile);
