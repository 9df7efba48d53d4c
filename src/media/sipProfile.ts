import type { Socket } from 'jssip/lib/Socket';

import { receivedStream, showStreams } from './callMedia.ts';
import { playMedia } from './playMedia.ts';
import { applyQualityBitrates, rewriteLocalSdp } from './sdp.ts';
import type { MediaConfiguration, ServerConfiguration } from './sipConfiguration.ts';
import { createTrafficMeter, type Traffic } from './trafficMeter.ts';

const ICE_GATHERING_TIME = 2000;

/** Where the sessions of the conference, of the iOS app and of the connection test differ. */
export interface SipProfile<Stats = Traffic> {
  /** Left out of the offers, unless the configuration has its own list. */
  excludedCodecs: string[];
  /** Tracks are disabled rather than stopped, and their flags say what is muted. */
  isFallback: boolean;
  /** A track that the shell handed over runs on when another takes its place. */
  sparesExternal: boolean;
  /** Without one the browser's WebSocket serves. */
  createSocket?(server: ServerConfiguration): Socket | undefined;
  rewriteLocal(description: string, configuration: MediaConfiguration): string;
  rewriteRemote(description: string, configuration: MediaConfiguration): string;
  /** Milliseconds from the first public address found to the end of the search. */
  iceTimeout(configuration: MediaConfiguration): number;
  /** Makes a meter for one call. It remembers the earlier values. */
  createMeter(): (connection: RTCPeerConnection | null) => Promise<Stats>;
  received(connection: RTCPeerConnection | null): MediaStream | undefined;
  show(configuration: MediaConfiguration, remote?: MediaStream): void;
  /** `label` is the session's content and room. */
  log(label: string, text: string): void;
}

export const NO_SESSION = 'No session available';

export const sendsVideo = ({ media }: MediaConfiguration): boolean => Boolean(media.video || media.stream);

export const qualityName = ({ quality }: MediaConfiguration) =>
  typeof quality === 'string' ? quality : undefined;

/** The profile for the conference screen's own window, everywhere but in the iOS app. */
export const conferenceProfile = ({ isSmartGlasses = false } = {}): SipProfile => ({
  excludedCodecs: ['VP8', 'VP9'],
  isFallback: isSmartGlasses,
  sparesExternal: true,
  rewriteLocal: (description, configuration) =>
    rewriteLocalSdp(description, {
      excluded: configuration.codecs?.exclude ?? [],
      isSending: sendsVideo(configuration),
      quality: qualityName(configuration),
    }),
  rewriteRemote: (description, configuration) =>
    applyQualityBitrates(description, qualityName(configuration)),
  iceTimeout: ({ iceTimeout }) => iceTimeout || ICE_GATHERING_TIME,
  createMeter() {
    const read = createTrafficMeter();
    return async (connection) => {
      if (!connection) throw new Error(NO_SESSION);
      return read(await connection.getStats());
    };
  },
  received: receivedStream,
  show: (configuration, remote) => showStreams(configuration, remote, playMedia),
  log: (label, text) => console.debug(`[${label}] ${text}`),
});
