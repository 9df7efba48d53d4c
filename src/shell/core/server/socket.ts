import type { Socket as Client } from 'socket.io-client';

import type { LiveSocket } from '../../../protocol/bridge.ts';
import { SOCKET_PATH } from '../../../protocol/connection.ts';
import type { Send, ToServer } from '../../../protocol/contract.ts';
import { subscription } from '../../../shared/events.ts';
import { pause } from '../../../shared/pause.ts';
import { toRecord } from '../../../shared/requests/socketPayload.ts';
import type { Storage } from '../storage/storage.ts';

/** The shell's one socket; `emit` adds the current tokens. */
export interface Socket extends LiveSocket {
  emit: Send<ToServer>;
  /** Sends a message that must take its full time on the line. */
  emitUncompressed: Send<ToServer>;
  connect(): void;
  disconnect(): void;
}

/** Soon enough that nobody reaches for the reload button, spread so that a restarted server isn't overrun. */
const RECONNECTION = { reconnectionDelay: 500, reconnectionDelayMax: 2000, timeout: 10_000 };

/** The library arrives beside the first page, not before it. */
async function loadClient(address: string, transports: string[]): Promise<Client> {
  try {
    // The start of the page goes first.
    await pause(0);
    const { io } = await import('socket.io-client');
    const client = io(address, { path: SOCKET_PATH, transports, ...RECONNECTION });
    client.io.on('open', () => {
      const { engine } = client.io;
      // To the library only pings show that a line lives, and on a slow one they wait behind what arrives.
      engine.on('packet', () => engine['_resetPingTimeout']());
    });
    // The library doesn't end an attempt that takes too long or is given up, and browsers begin no other beside it.
    const endAttempt = () => client.io.engine.id || client.io.engine.transport?.close();
    client.io.on('error', endAttempt);
    client.io.on('close', endAttempt);
    // An attempt that began on the former network would hang until its time is up.
    globalThis.addEventListener?.('online', () => {
      if (client.active && !client.connected) client.disconnect().connect();
    });
    return client;
  } catch {
    await pause(RECONNECTION.reconnectionDelayMax);
    return loadClient(address, transports);
  }
}

/** The one connection to the server. What is asked of it before the library has arrived happens then, in order. */
export function createSocket(
  { storage }: { storage: Pick<Storage, 'data' | 'socket'> },
  load = loadClient,
): Socket {
  let client: Client | undefined;
  const waiting: ((client: Client) => void)[] = [];

  const withClient = (step: (client: Client) => void) => {
    if (client) step(client);
    else waiting.push(step);
  };

  const withTokens = (payload: unknown) => {
    const { token, serviceToken } = storage.data;
    return { ...toRecord(payload), token, serviceToken };
  };

  const off: Socket['off'] = (name, listener) => withClient((client) => client.off<string>(name, listener));

  void load(storage.data.credentials.hostname, storage.socket.transports).then((loaded) => {
    client = loaded;
    // The handshake tells who speaks, because messages that waited for the line go out before any registration.
    loaded.auth = (tell) => tell(withTokens(undefined));
    for (const step of waiting) step(loaded);
  });

  return {
    get connected() {
      return client?.connected ?? false;
    },
    get id() {
      return client?.id;
    },
    on: (name, listener, options) =>
      subscription(options, () => {
        withClient((client) => client.on<string>(name, listener));
        return () => off(name, listener);
      }),
    off,
    emit: (name, ...[payload]) => withClient((client) => client.emit<string>(name, withTokens(payload))),
    emitUncompressed: (name, ...[payload]) =>
      withClient((client) => client.compress(false).emit<string>(name, withTokens(payload))),
    connect: () => withClient((client) => client.connect()),
    disconnect: () => withClient((client) => client.disconnect()),
  };
}
