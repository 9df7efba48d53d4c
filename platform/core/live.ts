import type { Server, Socket } from 'socket.io';

import { conference } from '../features/calls/conferenceLive.ts';
import { calls } from '../features/calls/live.ts';
import { connection } from '../features/connection/live.ts';
import { speedTest } from '../features/connection/speedTest.ts';
import { notifications } from '../features/notifications/live.ts';
import { logging } from '../features/reports/live.ts';
import { scheduling } from '../features/scheduling/live.ts';
import { identify, type Sender } from './identity.ts';
import { isRecord } from './isRecord.ts';
import type { Platform } from './platform.ts';

type Message = Record<string, any>;

/** The socket events of one family. */
export type LiveFamily = (platform: Platform) => {
  /** Events that anybody connected may send. */
  open?: Record<string, (message: Message, client: Socket) => void>;
  /** Events that count only from a sender whom their tokens name. */
  known?: Record<string, (message: Message, sender: Sender, client: Socket) => void>;
};

/** Several times what the largest speed test sends at once. */
const MOST_UNREAD = 5000;

const FAMILIES: LiveFamily[] = [connection, speedTest, calls, conference, scheduling, notifications, logging];

export function listen(io: Server, platform: Platform) {
  const families = FAMILIES.map((family) => family(platform));
  const open = Object.assign({}, ...families.map((family) => family.open)) as NonNullable<
    ReturnType<LiveFamily>['open']
  >;
  const known = Object.assign({}, ...families.map((family) => family.known)) as NonNullable<
    ReturnType<LiveFamily>['known']
  >;

  io.on('connection', (client) => {
    platform.presence.connected(client);

    function on(event: string, handle: (message: Message) => void) {
      client.on(event, (payload: unknown) => {
        // Whoever asks on without reading the answers would fill the memory with them.
        if (client.conn['writeBuffer'].length > MOST_UNREAD) return client.conn.close(true);
        try {
          handle(isRecord(payload) ? payload : {});
        } catch (error) {
          console.error(`${event}:`, error);
        }
      });
    }
    for (const [event, handle] of Object.entries(open)) on(event, (message) => handle(message, client));
    for (const [event, handle] of Object.entries(known)) {
      on(event, (message) => {
        const sender = identify(message, platform);
        if (sender === 'expired') platform.presence.expired(client, message.token);
        else if (sender) handle(message, sender, client);
      });
    }
  });
}
