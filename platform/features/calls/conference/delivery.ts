import { randomUUID } from 'node:crypto';

import type { Client } from '../../../core/sockets.ts';

/**
 * In ms. A dead line is noticed sooner. So a message that went out so long ago over a line that still stands has
 * arrived.
 */
const LONGEST_DOUBT = 30_000;
/** In characters. Several people who draw without a pause need a minute to fill it. */
const MOST_KEPT = 6_000_000;

export interface Message {
  size: number;
  emit(client: Client, mark: string): void;
}

interface Kept {
  message: Message;
  sentAt: number;
  /** The marks by which a client may name this message as the last that it heard. */
  marks: Set<unknown>;
}

export type Delivery = ReturnType<typeof createDelivery>;

/**
 * Brings one member every message once and in order, though a line can be dead for a while before anybody notices:
 * what may not have arrived is kept until they are back. Beyond `MOST_KEPT` the oldest is lost.
 */
export function createDelivery() {
  const kept: Kept[] = [];
  let size = 0;
  let reached: Client | undefined;
  /** How many of the kept messages have been sent to the client `reached`. */
  let sent = 0;

  /** Clients remember the text at an event's end: our mark, or the name of an event that has nothing else. */
  function note(...event: unknown[]) {
    const last = event.at(-1);
    if (typeof last === 'string') kept[sent - 1]?.marks.add(last);
  }

  function drop(count: number) {
    for (const { message } of kept.splice(0, count)) size -= message.size;
    sent = Math.max(sent - count, 0);
  }

  function reach(client: Client | undefined) {
    reached?.offAnyOutgoing(note);
    client?.onAnyOutgoing(note);
    reached = client;
    sent = 0;
  }

  /** Sends what the member has not heard. Without a client the messages wait for the next one. */
  function flush(client: Client | undefined) {
    if (!client) return;
    if (client !== reached) {
      const { pid, offset } = client.handshake.auth;
      // A page that was loaded anew has lost all before, so the missed messages are no use to it.
      drop(pid ? kept.findIndex(({ marks }) => marks.has(offset)) + 1 : kept.length);
      reach(client);
    }
    while (sent > 0 && kept[0]!.sentAt < performance.now() - LONGEST_DOUBT) drop(1);
    for (const entry of kept.slice(sent)) {
      Object.assign(entry, { sentAt: performance.now(), marks: new Set() });
      sent += 1;
      entry.message.emit(client, randomUUID());
    }
  }

  return {
    flush,
    pass(message: Message, client: Client | undefined) {
      flush(client);
      kept.push({ message, sentAt: 0, marks: new Set() });
      size += message.size;
      flush(client);
      while (size > MOST_KEPT) drop(1);
    },
    end: () => reach(undefined),
  };
}
