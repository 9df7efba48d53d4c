/*
 * Holds the texts of a session's log and decides which of them apply to a call, to a rewritten
 * description or to the media elements. `logCall` subscribes to the call and writes through the
 * `log` it is given, while the two functions that choose words return lists and leave the writing
 * to their caller. An empty list means that there is nothing to tell. Texts with a placeholder go
 * through `filled` first.
 */
import type { RTCSession } from 'jssip/lib/RTCSession';

import type { MediaConfiguration } from './sipConfiguration.ts';

/** The words of a session's log. */
export const STRINGS = {
  CONNECTED: 'SIP: CONNECTED',
  REGISTERED: 'SIP: REGISTERED',
  DISCONNECTED: 'SIP: DISCONNECTED',
  RECONNECTING: 'SIP: RECONNECTING',
  NEW_RTC_SESSION: 'SIP: NEW RTC SESSION',
  NEW_MESSAGE: 'SIP: NEW MESSAGE',
  SIP_EVENT: 'SIP: SIP EVENT',
  UNREGISTERED: 'SIP: UNREGISTERED',
  REGISTRATION_FAILED: 'SIP: REGISTRATION FAILED',
  INCOMING_CALL: 'SIP: INCOMING CALL FROM FREESWITCH',
  CALL_PEER_CONNECTION: 'SIP CALL: PEER CONNECTION',
  CALL_CONNECTING: 'SIP CALL: CONNECTING',
  CALL_ACCEPTED: 'SIP CALL: ACCEPTED',
  CALL_SDP: 'SIP CALL: SDP',
  CALL_PROGRESS: 'SIP CALL: IN PROGRESS',
  CALL_FAILED: 'SIP CALL: FAILED',
  CALL_ENDED: 'SIP CALL: ENDED',
  CALL_CONFIRMED: 'SIP CALL: CONFIRMED',
  CALL_CONFIRMED_REMOTE_EXISTING: 'SIP CALL: CALL CONFIRMED, RECEIVING REMOTE STREAMS',
  CALL_CONFIRMED_LOCAL_EXISTING: 'SIP CALL: CALL CONFIRMED, ATTACHING STREAM TO VIDEO ELEMENT',
  CALL_DTMF: 'SIP CALL: DTMF SIGNAL',
  CALL_PEERCONNECTION_ADDSTREAM: 'PEER CONNECTION: ADD STREAM',
  CALL_CALLING_ROOM: 'SIP CALL: CALLING ROOM [{{room}}]',
  CALL_RENEGOTIATED_SDP: 'SIP CALL: RENEGOTIATED SDP',
  CALL_RENEGOTIATED_SDP_FAILED: 'SIP CALL: SDP RENEGOTIATION FAILED',
  CALL_USER_MEDIA_FAILED: 'SIP CALL: GETUSERMEDIA FAILED',
  SENDER_REMOVED_NOTHING_TO_SEND: 'SIP SENDER: SENDER REMOVED, SINCE THERE IS NO DATA TO TRANSMIT',
  STREAMS_REMOTE_VIDEO: 'SIP STREAM: PLAYING REMOTE VIDEO STREAM',
  STREAMS_REMOTE_AUDIO: 'SIP STREAM: PLAYING REMOTE AUDIO STREAM',
  STREAMS_MUTE: 'SIP STREAM: MUTED STREAMS',
  STREAMS_UNMUTE: 'SIP STREAM: UNMUTED STREAMS',
  SDP_MANIPULATED_CODEC: 'SDP: EXCLUDED VIDEO CODEC [{{codec}}]',
  SDP_MANIPULATED_SENDRECV: 'SDP: REPLACED VIDEO MODE [sendrecv] to [{{mode}}]',
  ICE_CANDIDATE: 'ICE CANDIDATE',
  ICE_CANDIDATE_STOPPED: 'ICE GATHERING STOPPED',
  USING_AUDIO_FALLBACK: 'SIP: USING AUDIO FALLBACK',
} as const;

/** Fills a text that has one placeholder. */
export const filled = (text: string, value: string) => text.replace(/{{\w+}}/, () => value);

/** What a call does that nobody but the log follows. */
export function logCall(call: RTCSession, isIncoming: boolean, log: (text: string) => void): void {
  // The event comes once per track, so a connection that receives two tracks logs the text twice.
  const watch = (connection: RTCPeerConnection) => {
    log(STRINGS.CALL_PEER_CONNECTION);
    connection.addEventListener('track', () => log(STRINGS.CALL_PEERCONNECTION_ADDSTREAM));
  };
  // Comes first, because a call that already has its connection logs that at once, further down.
  log(STRINGS.NEW_RTC_SESSION);
  if (isIncoming) log(STRINGS.INCOMING_CALL);
  // A call that was dialled has its connection before anybody hears of it.
  if (call.connection) watch(call.connection);
  else call.once('peerconnection', ({ peerconnection }) => watch(peerconnection));
  // `on` rather than `once`, as one call can carry many tones.
  call.on('newDTMF', () => log(STRINGS.CALL_DTMF));
  call.on('getusermediafailed', () => log(STRINGS.CALL_USER_MEDIA_FAILED));
}

/** What became of a description on its way out. */
export function wordsForOffer(before: string, after: string, { codecs }: MediaConfiguration): string[] {
  // Only video sections are rewritten, so a description with sound alone has nothing to report.
  if (!before.includes('m=video')) return [];
  // `before` must still say "sendrecv"; otherwise a description that already had its direction
  // would be reported as changed. The group leaves out "a=", so `mode` is "sendonly" or
  // "recvonly".
  const mode = before.includes('a=sendrecv') ? /a=(sendonly|recvonly)/.exec(after)?.[1] : undefined;
  // With VP8 and VP9 excluded and "sendrecv" turned into "sendonly" this gives three texts: one
  // for each codec, then the direction. The codecs come from the configured list, not from
  // comparing the two descriptions.
  return [
    ...(codecs?.exclude ?? []).map((codec) => filled(STRINGS.SDP_MANIPULATED_CODEC, codec)),
    ...(mode ? [filled(STRINGS.SDP_MANIPULATED_SENDRECV, mode)] : []),
  ];
}

/** What the elements show once a call stands. */
export function wordsForStreams({ elements, media }: MediaConfiguration, remote?: MediaStream): string[] {
  // A condition that fails leaves false, null or undefined in the list, and `flatMap` drops it by
  // returning an empty array. A video session that only receives has `media.stream` false, so with
  // a remote stream and an `out` element two texts remain: receiving, and playing remote video.
  return [
    media.stream && elements.in && STRINGS.CALL_CONFIRMED_LOCAL_EXISTING,
    remote && STRINGS.CALL_CONFIRMED_REMOTE_EXISTING,
    remote && elements.out && STRINGS.STREAMS_REMOTE_VIDEO,
    remote && elements.audio && STRINGS.STREAMS_REMOTE_AUDIO,
  ].flatMap((text) => text || []);
}
