import { SIPQualityController } from './bitrates.ts';
import { showStreams } from './callMedia.ts';
import { nativeStatistics, observe, remoteStreamsOf } from './iosMedia.ts';
import { NativeSipSocket } from './nativeSipSocket.ts';
import { dropCodecFormats, rewriteDirection, setBitrateRange } from './sdp.ts';
import type { MediaConfiguration } from './sipConfiguration.ts';
import { conferenceProfile, qualityName, sendsVideo, type SipProfile } from './sipProfile.ts';
import { createTrafficJudge, NO_TRAFFIC } from './trafficMeter.ts';

/** Numbers the sessions of this window in the log. */
let counter = 0;

function withBitrates(description: string, configuration: MediaConfiguration): string {
  const quality = qualityName(configuration);
  return quality ? setBitrateRange(description, SIPQualityController.getBitrates(quality)) : description;
}

/** Takes the codecs out of the list of formats only, and then says what the video section does. */
export function narrowOffer(description: string, configuration: MediaConfiguration): string {
  const excluded = configuration.codecs?.exclude;
  if (!excluded) return description;
  return rewriteDirection(excluded.reduce(dropCodecFormats, description), sendsVideo(configuration));
}

function createMeter(): ReturnType<SipProfile['createMeter']> {
  const judge = createTrafficJudge();
  return async (connection) => {
    if (!connection || connection.iceConnectionState === 'closed') return NO_TRAFFIC;
    const streams = (await nativeStatistics(connection)).filter(({ type }) => type === 'ssrc');
    const sum = (name: string) =>
      streams.reduce((total, entry) => total + (Number(entry.values[name]) || 0), 0);
    const sent = streams.find(({ id }) => id.includes('_send'));
    return judge({
      energy: Number(sent?.values.totalAudioEnergy) || undefined,
      bytes: sum('bytesReceived') + sum('bytesSent'),
      // While nobody shows a picture no bytes flow, and the connection stands all the same.
      isComplete: [connection.connectionState, connection.iceConnectionState].includes('completed'),
    });
  };
}

/** The profile for one session in the shell's window, where the iOS app keeps its real-time media. */
export function shellProfile(): SipProfile {
  const number = ++counter;
  return {
    ...conferenceProfile(),
    sparesExternal: false,
    createSocket: ({ socketFallback, wss }) => (socketFallback ? new NativeSipSocket(wss) : undefined),
    rewriteLocal: (description, configuration) =>
      withBitrates(narrowOffer(description, configuration), configuration),
    rewriteRemote: withBitrates,
    createMeter,
    received: (connection) => remoteStreamsOf(connection)[0],
    show: (configuration, remote) => showStreams(configuration, remote, observe),
    log: (label, text) => console.debug(`[Parent (${number}) ${label}] ${text}`),
  };
}
