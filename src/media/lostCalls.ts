import type { IncomingResponse } from 'jssip/lib/SIPMessage';

import { uuid } from '../shared/uuid.ts';

/** Higher than whatever else the call has sent. */
const LAST_SEQUENCE = 1_000_000_000;
const lost = new Set<string>();

/** The message that ends the call which this answer began. */
export function endOfCall(answer: Pick<IncomingResponse, 'getHeader' | 'getHeaders'>): string {
  const contact = answer.getHeader('Contact');
  return [
    `BYE ${contact.slice(contact.indexOf('<') + 1).split('>')[0]} SIP/2.0`,
    `Via: SIP/2.0/WSS lost.invalid;branch=z9hG4bK${uuid()}`,
    'Max-Forwards: 70',
    ...answer
      .getHeaders('Record-Route')
      .toReversed()
      .map((route) => `Route: ${route}`),
    `From: ${answer.getHeader('From')}`,
    `To: ${answer.getHeader('To')}`,
    `Call-ID: ${answer.getHeader('Call-ID')}`,
    `CSeq: ${LAST_SEQUENCE} BYE`,
    'Content-Length: 0',
    '',
    '',
  ].join('\r\n');
}

/**
 * Notes a call whose socket is dead: the media server goes on sending sound and picture until it hears this message.
 */
export const noteLostCall = (end: string) => void lost.add(end);

/** Ends lost calls, over any socket to the same server. */
export function endLostCalls(socket: { send(message: string): unknown }): void {
  for (const end of lost) socket.send(end);
  lost.clear();
}
