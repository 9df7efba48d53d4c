/*
 * Opens a SIP session for the connection test and lets the test read raw statistics and ICE
 * candidates from it. The profile tells openSession how to change descriptions, what to measure
 * and how to show streams. openTestSession builds that profile, waits for the session and then
 * adds the candidate list and the statistics lookup to it. The isIOSApp flag picks the native or
 * the browser path for streams and statistics alike.
 */
import { receivedStream, showStreams } from './callMedia.ts';
import { iosMedia, nativeStatistics, observe, remoteStreamsOf } from './iosMedia.ts';
import { playMedia } from './playMedia.ts';
import { dropLocalCandidates, setBitrateRange } from './sdp.ts';
import { narrowOffer } from './shellProfile.ts';
import type { MediaConfiguration, ServerConfiguration } from './sipConfiguration.ts';
import { STRINGS } from './sipLog.ts';
import { NO_SESSION, type SipProfile } from './sipProfile.ts';
import { openSession, type SessionRequest } from './sipSession.ts';

/** The test judges what was found, so it searches longer than a call may. */
const ICE_GATHERING_TIME = 10_000;

/**
 * These texts must match exactly to be logged; besides them only texts that start with "SDP: "
 * pass.
 */
const LOGGED: string[] = [
  STRINGS.INCOMING_CALL,
  STRINGS.CALL_RENEGOTIATED_SDP,
  STRINGS.SENDER_REMOVED_NOTHING_TO_SEND,
];

type Entry = Record<string, unknown>;

function showNatively(configuration: MediaConfiguration, remote?: MediaStream): void {
  if (configuration.media.audio) return;
  showStreams(configuration, remote, observe);
  iosMedia().refreshVideos();
}

export const connectionTestProfile = (isIOSApp: boolean): SipProfile<RTCStatsReport> => ({
  excludedCodecs: ['H264'],
  isFallback: isIOSApp,
  sparesExternal: false,
  // The two changes are independent: excluded codecs narrow the offer and drop its local
  // candidates, and a quality object fixes the bitrate. With a bitrate of 500, both minimum and
  // maximum become 500.
  rewriteLocal(description, configuration) {
    const { codecs, quality } = configuration;
    const offer = codecs?.exclude
      ? dropLocalCandidates(narrowOffer(description, configuration))
      : description;
    if (typeof quality !== 'object') return offer;
    const { bitrate } = quality.qualityParams;
    return setBitrateRange(offer, { min: bitrate, max: bitrate });
  },
  rewriteRemote: (description) => description,
  iceTimeout: () => ICE_GATHERING_TIME,
  // Hands out the whole report instead of a verdict on the traffic, and keeps nothing between two
  // readings.
  createMeter: () => async (connection) => {
    if (!connection) throw new Error(NO_SESSION);
    return connection.getStats();
  },
  received: (connection) => (isIOSApp ? remoteStreamsOf(connection).at(-1) : receivedStream(connection)),
  show: isIOSApp ? showNatively : (configuration, remote) => showStreams(configuration, remote, playMedia),
  log(_, text) {
    if (LOGGED.includes(text) || text.startsWith('SDP: ')) console.info(text);
  },
});

/** The entries of the statistics, by their identifiers. */
async function entriesOf(connection: RTCPeerConnection, isIOSApp: boolean): Promise<[string, Entry][]> {
  // Both paths end in pairs of identifier and values, so the search needs no knowledge of the
  // platform.
  if (!isIOSApp) return [...(await connection.getStats()).entries()];
  return (await nativeStatistics(connection)).map(({ id, values }) => [id, values]);
}

/** Finds the first entry whose identifier holds a word; for a list of words the last entry of each. */
export async function getMatchingStats(
  connection: RTCPeerConnection | null,
  words: string | string[] | undefined,
  isIOSApp: boolean,
): Promise<Entry> {
  if (!words) throw new Error('No word(s) for matching stats defined');
  if (!connection) throw new Error(NO_SESSION);
  const entries = await entriesOf(connection, isIOSApp);
  const holds = (id: string, word: string) => id.toLowerCase().includes(word.toLowerCase());
  if (typeof words === 'string') {
    const found = entries.find(([id]) => holds(id, words));
    if (!found) throw new Error('No matching entry found');
    return found[1];
  }
  if (!Array.isArray(words))
    throw new Error('First parameter must be a single string or an array of strings');
  // Later pairs overwrite earlier ones. For the words "audio" and "video", the identifiers
  // "audio-1" and "audio-2" give only the entry of "audio-2" under "audio", and "video" is left
  // out without an error.
  return Object.fromEntries(
    entries.flatMap(([id, entry]) => {
      // An identifier that holds several of the words is filed under the one that comes first in
      // the list.
      const word = words.find((one) => holds(id, one));
      return word === undefined ? [] : [[word, entry]];
    }),
  );
}

/** A registered session for a call of the connection test. `icecandidate` fills once it dials. */
export async function openTestSession(
  mediaConfiguration: MediaConfiguration,
  serverConfiguration: ServerConfiguration,
  {
    isIOSApp = false,
    ...life
  }: { isIOSApp?: boolean } & Pick<SessionRequest, 'signal' | 'onStateChange'> = {},
) {
  const profile = connectionTestProfile(isIOSApp);
  const session = await openSession({ mediaConfiguration, serverConfiguration, ...life }, profile);
  const icecandidate: RTCIceCandidate[] = [];
  session.onStateChange((_, candidate) => candidate && icecandidate.push(candidate));
  return Object.assign(session, {
    icecandidate,
    // The connection is fetched at each request, so the lookup follows the session; while there is
    // none, it rejects with NO_SESSION.
    getMatchingStats: (words?: string | string[]) =>
      getMatchingStats(session.getConnection(), words, isIOSApp),
  });
}
