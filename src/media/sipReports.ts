import type { EndEvent } from 'jssip/lib/RTCSession';

/** What a session reports, with its words in the log. */
export const STRINGS = {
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

export type SessionReport = keyof typeof STRINGS;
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
