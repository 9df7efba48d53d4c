import type { IceCandidateEvent, RTCSession } from 'jssip/lib/RTCSession';
import type { CallOptions, UA } from 'jssip/lib/UA';

import { endLostCalls } from '../media/lostCalls.ts';
import { watchMediaPath } from '../media/mediaPath.ts';
import { LONGEST_SEARCH, SESSION_EXPIRES } from '../media/sipLimits.ts';
import type { SipLibrary } from '../media/sipSession.ts';
import { tellHost, type ConnectionRecord } from './hostBridge.ts';
import { connectToSpeaker } from './speaker.ts';

const GAIN = 10;
const AUDIO_ONLY = { audio: true, video: false };

const log = (text: string) => () => console.log(text);

/** Returns the account for the sound: the first where two are joined by a comma. */
const audioAccount = (accounts: string) => accounts.split(',')[0] ?? '';

function callOptions(
  { TurnServers: [turn] = [] }: ConnectionRecord,
  mediaConstraints: typeof AUDIO_ONLY,
): CallOptions {
  const pcConfig = {
    sdpSemantics: 'unified-plan',
    bundlePolicy: 'max-compat',
    // Some media servers use a separate port for control packets; the types know only "require".
    rtcpMuxPolicy: 'negotiate' as RTCRtcpMuxPolicy,
    iceServers: turn
      ? [
          {
            urls: turn.Port ? `${turn.Hostname}:${turn.Port}` : turn.Hostname,
            username: turn.Username,
            credential: turn.Password,
          },
        ]
      : [],
  } satisfies RTCConfiguration & { sdpSemantics: string };
  return {
    eventHandlers: {
      progress: log('Call is in progress'),
      failed: log('Call failed'),
      confirmed: log('Call confirmed'),
      ended: log('Call ended'),
    },
    pcConfig,
    extraHeaders: ['X-Foo: foo', 'X-Bar: bar'],
    mediaConstraints,
    sessionTimersExpires: SESSION_EXPIRES,
  };
}

/** The page's one call into the audio room. `displayMuteButtons` runs whenever they may be wrong. */
export function createAudioCall(library: SipLibrary, displayMuteButtons: () => void) {
  let agent: UA | undefined;
  let session: RTCSession | undefined;
  let isAudioMuted = false;
  let hasDialled = false;

  function setMuted(isMuted: boolean): void {
    // This also counts between a lost call and the next, which would otherwise be heard.
    if (!hasDialled) return;
    session?.[isMuted ? 'mute' : 'unmute']({ audio: true });
    isAudioMuted = isMuted;
    displayMuteButtons();
  }

  function prepareSessionHandlers(own: UA, { video }: typeof AUDIO_ONLY, startAnew: () => void): void {
    own.on('newRTCSession', ({ session: call }: { session: RTCSession }) => {
      session = call;
      hasDialled = true;
      const life = new AbortController();
      // The microphone has just been opened, and nothing is sent yet.
      call.on('connecting', () => {
        for (const { track } of call.connection.getSenders()) if (track) track.enabled = !isAudioMuted;
        if (isAudioMuted) call.mute({ audio: true });
      });
      call.on('icecandidate', ({ ready }: IceCandidateEvent) => setTimeout(ready, LONGEST_SEARCH));
      // Otherwise a call without sound would stay for as long as its signalling stands.
      call.on('confirmed', () =>
        life.signal.addEventListener('abort', watchMediaPath(call.connection, startAnew)),
      );
      call.connection?.addEventListener('track', ({ streams: [stream], track }) => {
        if (!video) {
          connectToSpeaker(stream ?? new MediaStream([track]), GAIN, life.signal);
          tellHost('audioConnected');
        }
        displayMuteButtons();
      });
      const end = () => {
        life.abort();
        if (session === call) session = undefined;
      };
      call.on('ended', end);
      call.on('failed', end);
    });
  }

  function hangup(): void {
    const stopped = agent;
    agent = undefined;
    session = undefined;
    hasDialled = false;
    try {
      stopped?.stop();
    } catch (error) {
      console.error('The call could not be ended.', error);
    }
  }

  function start(record: ConnectionRecord, constraints: typeof AUDIO_ONLY): void {
    const { Hostname, Username, Password } = record.Freeswitch;
    const account = audioAccount(Username);
    if (!Hostname || !account) throw new Error('The record names no media server or no account.');
    const scheme = record.hostname?.startsWith('http:') ? 'ws' : 'wss';
    const socket = new library.WebSocketInterface(`${scheme}://${Hostname}`);
    const own = new library.UA({
      sockets: [socket],
      uri: `sip:${account}@${Hostname}`,
      password: audioAccount(Password),
      authorization_user: account,
    });
    agent = own;
    endLostCalls(own, socket);
    for (const name of ['connected', 'disconnected', 'unregistered', 'registrationFailed'] as const) {
      own.on(name, log(`SIP: ${name}`));
    }
    // The library would keep the dead call, and the next registration would not dial.
    own.on('disconnected', () => own.terminateSessions());
    own.on('registered', () => {
      if (agent !== own || session) return;
      own.call(`sip:${record.AudioRoomNumber}@${Hostname}`, callOptions(record, constraints));
    });
    prepareSessionHandlers(own, constraints, () => {
      own.stop();
      start(record, constraints);
    });
    own.start();
  }

  return {
    connectToFS(record: ConnectionRecord, constraints = AUDIO_ONLY): void {
      hangup();
      try {
        isAudioMuted = record.isAudioMuted === true;
        start(record, constraints);
      } catch (error) {
        console.error('The call could not be started.', error);
      }
    },
    muteAudio: () => setMuted(true),
    unmuteAudio: () => setMuted(false),
    isAudioMuted: () => isAudioMuted,
    hangup,
  };
}
