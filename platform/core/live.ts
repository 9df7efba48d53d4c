import type { Received } from '../../src/protocol/connection.ts';
import type { ToServer } from '../../src/protocol/contract.ts';
import { fieldsOf } from './fieldsOf.ts';
import { limitLines } from './limits/socketLimits.ts';
import { identify } from './people/identity.ts';
import type { Sender } from './people/presence.ts';
import type { Platform } from './platform.ts';
import type { Client } from './sockets.ts';
import { isNoSpace } from './space.ts';

interface Live {
  /** An event that anybody connected may send. */
  open<Name extends keyof ToServer>(
    event: Name,
    handle: (message: Received<NoInfer<Name>>, client: Client) => void,
  ): void;
  /**
   * An event that counts only from a sender whom its tokens name. What waited for the line may come after their
   * sign-out, when the next person is signed in there: only a registration learns that a sign-in is over.
   */
  known<Name extends keyof ToServer>(
    event: Name,
    handle: (message: Received<NoInfer<Name>>, sender: Sender, client: Client) => void,
  ): void;
}

/** Adds the socket events of one family. */
export type LiveFamily = (live: Live, platform: Platform) => void;

export function listen(platform: Platform, families: LiveFamily[]) {
  const { io, presence } = platform;
  const handlers = new Map<keyof ToServer, (payload: unknown, client: Client) => void>();

  const live: Live = {
    open(event, handle) {
      if (handlers.has(event)) throw new Error(`The socket event "${event}" has two handlers.`);
      handlers.set(event, (payload, client) => handle(fieldsOf(payload) as Received<typeof event>, client));
    },
    known(event, handle) {
      live.open(event, (message, client) => {
        const sender = identify(message, platform);
        if (sender && sender !== 'expired') handle(message, sender, client);
      });
    },
  };
  for (const family of families) family(live, platform);

  // A client with a `pid` notes the text at the end of each event, and names the last one when it connects again.
  io.use((client, next) => {
    Reflect.set(client, 'pid', client.id);
    next();
  });

  const onAccountOf = limitLines(io);
  io.on('connection', (client) => {
    presence.connected(client);
    for (const [event, handle] of handlers) {
      client.on(event, (payload) => {
        try {
          onAccountOf(client, () => handle(payload, client));
        } catch (error) {
          if (!isNoSpace(error)) console.error(`${event}:`, error);
        }
      });
    }
  });
}
