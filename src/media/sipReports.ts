import type { EndEvent } from 'jssip/lib/RTCSession';

import { STRINGS } from './sipLog.ts';

/** What a session reports, with its words in the log. */
export const REPORTS = {
  connected: STRINGS.CONNECTED,
  registered: STRINGS.REGISTERED,
  unregistered: STRINGS.UNREGISTERED,
  disconnected: STRINGS.DISCONNECTED,
  connecting: STRINGS.CALL_CONNECTING,
  'ice-gathering': STRINGS.ICE_CANDIDATE,
  sdp: STRINGS.CALL_SDP,
  progress: STRINGS.CALL_PROGRESS,
  accepted: STRINGS.CALL_ACCEPTED,
  confirmed: STRINGS.CALL_CONFIRMED,
  renegotiated: STRINGS.CALL_RENEGOTIATED_SDP,
  failed: STRINGS.CALL_FAILED,
  ended: STRINGS.CALL_ENDED,
  'critical-error': 'SIP CALL: REFUSED FOR GOOD',
  'disconnected-intentional': 'SIP: DISCONNECTED INTENTIONALLY',
} as const;

export type SessionReport = keyof typeof REPORTS;
export type Loss = Partial<Pick<EndEvent, 'cause' | 'message'>>;

/** Answers after which it makes no sense to dial again. */
export function isCritical({ cause, message }: Loss): boolean {
  const reason = message && 'reason_phrase' in message ? message.reason_phrase : '';
  return (
    cause === 'Incompatible SDP' ||
    cause === 'Unavailable' ||
    reason === 'Not Acceptable Here' ||
    reason === 'Gone'
  );
}

export const isServerTrouble = ({ status_code }: { status_code: number }) =>
  status_code >= 500 && status_code < 600;

/** An overloaded server may name the seconds for which it wants to be left alone. In ms. */
export const askedPause = (response: { getHeader(name: string): string }): number =>
  Number.parseInt(response.getHeader('Retry-After')) * 1000 || 0;
