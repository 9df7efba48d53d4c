import { once } from 'node:events';

import TurnServer, { type Allocation } from 'node-turn';

import type { IceServer } from './iceServer.ts';

/** Relays for clients that know the password. */
export function createTurnServer(
  host: string,
  { username, password }: { username: string; password: string },
): IceServer {
  // The library looks names up in it: one with a prototype would know the user "constructor".
  const credentials = Object.assign(Object.create(null), { [username]: password });
  let port = 0;
  let stopServer = () => {};

  return {
    async start() {
      const server = new TurnServer({
        listeningIps: [host],
        relayIps: [host],
        authMech: 'long-term',
        realm: 'turn',
        credentials,
      });
      const relays = new Set<Allocation>();
      /** The library forgets a relay that is over, but leaves its port open. */
      const closeForgotten = () => {
        const current = new Set(Object.values(server.allocations));
        for (const relay of relays) if (!current.has(relay)) close(relay);
        for (const relay of current) relays.add(relay);
      };
      const close = (relay: Allocation) => {
        relays.delete(relay);
        clearTimeout(relay.timer);
        for (const socket of relay.sockets) socket.close();
      };
      server.prependListener('message', closeForgotten);
      server.network.listeningPort = port;
      server.start();
      const [socket] = server.network.sockets;
      await once(socket!, 'listening');
      ({ port } = socket!.address());
      stopServer = () => {
        closeForgotten();
        for (const relay of relays) close(relay);
        server.stop();
        stopServer = () => {};
      };
      return port;
    },
    stop: () => stopServer(),
  };
}
