import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';

import { cleanup } from 'node-datachannel';
import { WebSocketServer } from 'ws';

import { createRooms } from './rooms.ts';
import { createSipConnection, type Account, type SipConnection } from './sipConnection.ts';

const LARGEST_MESSAGE = 64 * 1024;

export interface MediaServer {
  /** Takes over the WebSocket upgrade of `/sip`. */
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void;
  /** Replaces one of the same name. */
  addAccount(account: Account): void;
  /** Also ends its calls. */
  removeAccount(username: string): void;
  /** The media part alone goes down: all connections are dropped, new ones refused. */
  stop(): void;
  start(): void;
  isRunning(): boolean;
  close(): Promise<void>;
}

export function createMediaServer(): MediaServer {
  const accounts = new Map<string, Account>();
  const connections = new Set<SipConnection>();
  const rooms = createRooms();
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: LARGEST_MESSAGE,
    handleProtocols: () => 'sip',
  });
  let running = true;

  function stop() {
    running = false;
    for (const connection of connections) connection.drop();
  }

  return {
    upgrade(request, socket, head) {
      const protocols = (request.headers['sec-websocket-protocol'] ?? '').split(/\s*,\s*/);
      if (!running || !protocols.includes('sip')) {
        socket.end(`HTTP/1.1 ${running ? '400 Bad Request' : '503 Service Unavailable'}\r\n\r\n`);
        return;
      }
      sockets.handleUpgrade(request, socket, head, (client) => {
        const connection = createSipConnection(client, { accounts, rooms });
        connections.add(connection);
        client.on('close', () => connections.delete(connection));
      });
    },
    addAccount: (account) => void accounts.set(account.username, account),
    removeAccount(username) {
      accounts.delete(username);
      for (const connection of connections) {
        if (connection.username() === username) connection.drop();
      }
    },
    stop,
    start() {
      running = true;
    },
    isRunning: () => running,
    async close() {
      stop();
      await new Promise<void>((resolve) => sockets.close(() => resolve()));
      cleanup();
    },
  };
}
