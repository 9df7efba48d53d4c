import type { FsInformation } from '../protocol/calls.ts';
import type { MediaType } from '../protocol/conference.ts';
import { CODECS } from '../shared/rules/codecs.ts';

export interface MediaElements {
  outputVideo?: HTMLVideoElement | null;
  outputAudio?: HTMLAudioElement | null;
}

interface CodecChoice {
  include: string[];
  exclude: string[];
}

/** What one session carries. */
export interface MediaConfiguration {
  room: string;
  /** A connection's class such as "LTE"; the connection test names the rate itself. */
  quality?: string | { qualityParams: { bitrate: number } };
  /** Sends exactly what the stream carries. Without one it captures the kinds named, or only receives. */
  media: Required<Pick<MediaStreamConstraints, MediaType>> & { stream: MediaStream | false };
  rtcOfferConstraints: { offerToReceiveAudio: boolean; offerToReceiveVideo: boolean };
  elements: { in?: HTMLVideoElement | null; out?: HTMLVideoElement | null; audio?: HTMLAudioElement | null };
  codecs?: Partial<CodecChoice>;
  /** Milliseconds from the first public address found to the end of the search. */
  iceTimeout?: number;
}

export interface ServerConfiguration {
  ua: { uri: string; password: string; pcConfig: RTCConfiguration & { sdpSemantics?: string } };
  wss: string;
  /** The iOS app takes its own WebSocket. */
  socketFallback?: boolean;
}

interface SipConfigurationInput {
  type: MediaType;
  room: string | number;
  quality?: string;
  send: boolean;
  /** Codecs of the member who sends video; none while nobody does. */
  codecs?: string[];
  elements: MediaElements;
  stream?: MediaStream;
  server: FsInformation;
  isIOSApp?: boolean;
}

/** The account of a media type: of two joined by a comma, audio has the first and video the second. */
export function splitSipCredentials({ type, server }: { type: MediaType; server: FsInformation }) {
  const userNames = server.userName.split(',');
  const passwords = server.password.split(',');
  const isUsingKazoo = userNames.length > 1 && passwords.length > 1;
  if (!isUsingKazoo) return { userName: server.userName, password: server.password, isUsingKazoo };
  const index = type === 'audio' ? 0 : 1;
  return { userName: userNames[index]!, password: passwords[index]!, isUsingKazoo };
}

/** Everybody uses the codecs of the member who sends; without one, those the server allows. */
export function chooseCodecs(
  type: MediaType,
  server: Pick<FsInformation, 'excludedCodecs'>,
  codecs: string[] = [],
): CodecChoice | undefined {
  const include = CODECS[type].filter((codec) => codecs.includes(codec));
  if (include.length) return { include, exclude: CODECS[type].filter((codec) => !include.includes(codec)) };
  return server.excludedCodecs && { include, exclude: server.excludedCodecs };
}

export function buildSipConfiguration(input: SipConfigurationInput): {
  mediaConfiguration: MediaConfiguration;
  serverConfiguration: ServerConfiguration;
} {
  const { type, room, quality, send, elements, stream, server, isIOSApp } = input;
  const isVideo = type === 'video';
  const codecs = chooseCodecs(type, server, input.codecs);
  const { userName, password, isUsingKazoo } = splitSipCredentials({ type, server });
  const turn = (server.turnServers ?? []).map(({ URL, USER, PASSWORD }) => ({
    urls: URL,
    username: USER,
    credential: PASSWORD,
  }));
  const stun = (server.stunServers ?? []).map(({ URL }) => ({ urls: [URL] }));
  return {
    mediaConfiguration: {
      room: String(room),
      quality,
      media: { audio: false, video: false, stream: (send && stream) || false },
      rtcOfferConstraints: { offerToReceiveVideo: isVideo, offerToReceiveAudio: !isVideo },
      elements: isVideo
        ? { in: elements.outputVideo, out: elements.outputVideo }
        : { audio: elements.outputAudio },
      ...(server.iceTimeout ? { iceTimeout: Number(server.iceTimeout) * 1000 } : {}),
      ...(codecs ? { codecs } : {}),
    },
    serverConfiguration: {
      ua: {
        uri: `sip:${userName}@${server.fsHostName}`,
        password,
        pcConfig: {
          sdpSemantics: isIOSApp ? 'plan-b' : 'unified-plan',
          bundlePolicy: 'max-compat',
          // Some media servers use a separate port for control packets; the types know only "require".
          rtcpMuxPolicy: 'negotiate' as RTCRtcpMuxPolicy,
          iceServers: [...turn, ...stun],
        },
      },
      wss: server.sipURL,
      socketFallback: !isUsingKazoo,
    },
  };
}
