import type { OutgoingEvent, RTCSession } from 'jssip/lib/RTCSession';
import type { IncomingResponse } from 'jssip/lib/SIPMessage';
import type { Socket } from 'jssip/lib/Socket';
import type { UA } from 'jssip/lib/UA';

import { uuid } from '../shared/uuid.ts';

/** Higher than whatever else the call has sent. */
const LAST_SEQUENCE = 1_000_000_000;
/** The messages that end calls, each with the address of the media server that has to hear it. */
const lost = new Map<string, string>();

/** The message that ends the call which this answer began. */
function endOfCall(answer: IncomingResponse, { via_transport }: Socket): string {
  const contact = answer.getHeader('Contact');
  return [
    `BYE ${contact.slice(contact.indexOf('<') + 1).split('>')[0]} SIP/2.0`,
    `Via: SIP/2.0/${via_transport} lost.invalid;branch=z9hG4bK${uuid()}`,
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
 * Ends calls that were left on a dead line once their media server can be reached again: it heard nothing of their end,
 * and goes on sending sound and picture. If it did hear, it refuses the second end.
 */
export function endLostCalls(agent: UA, socket: Socket): void {
  agent.on('newRTCSession', ({ session }: { session: RTCSession }) => {
    session.on('accepted', ({ response }: Partial<OutgoingEvent>) => {
      if (!response) return;
      session.on('ended', ({ originator }) => {
        if (originator !== 'remote') lost.set(endOfCall(response, socket), socket.url);
      });
    });
  });
  agent.on('registered', () => {
    for (const [end, url] of lost) if (url === socket.url && socket.send(end)) lost.delete(end);
  });
}
