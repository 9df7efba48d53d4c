import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';

import { cleanup } from 'node-datachannel';
import { WebSocketServer } from 'ws';

import { createBudget } from './budget.ts';
import { createRooms } from './rooms.ts';
import {
  createSipConnection,
  endDialog,
  type Account,
  type Dialogs,
  type SipConnection,
} from './sipConnection.ts';
import type { Renewal, Troubles } from './troubles.ts';

/** A browser's offer with all its codecs has about 8 KB, and comes in one piece. */
const MESSAGE_LIMITS = { maxPayload: 32 * 1024, maxFragments: 16 };
const MOST_CONNECTIONS = { ofStrangers: 200, ofAccount: 8 };
/** A client whose two calls keep failing dials 60 times. */
const MOST_DIALS_A_MINUTE = 90;

export interface MediaServer {
  /** Takes over the WebSocket upgrade of a SIP client. */
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void;
  /** Replaces one of the same name. */
  addAccount(account: Account): void;
  /** Removes an account and ends its calls. */
  removeAccount(username: string): void;
  /** The media part alone goes down: all connections are dropped, new ones refused. */
  stop(): void;
  start(): void;
  /** Sound and picture are lost as with a relay that restarts; the calls know nothing of it. */
  cut(): void;
  /** Stands still: besides sound and picture, all that clients say waits. */
  pause(): void;
  /** Ends a cut or a pause. What was connected before stays without sound and picture. */
  restore(): void;
  /** Registrations are brief from now on, and their renewals are answered so. */
  answerRenewals(status: Renewal): void;
  isRunning(): boolean;
  close(): Promise<void>;
}

export function createMediaServer(): MediaServer {
  const accounts = new Map<string, Account>();
  const dials = new WeakMap<Account, () => boolean>();
  const connections = new Set<SipConnection>();
  const dialogs: Dialogs = new Map();
  const rooms = createRooms();
  const troubles: Troubles = { isPathCut: false };
  const sockets = new WebSocketServer({ noServer: true, handleProtocols: () => 'sip', ...MESSAGE_LIMITS });
  let running = true;
  /** The clients that came during a pause. */
  let held: (() => void)[] | undefined;

  const connectionsOf = (username: string) => [...connections].filter((one) => one.username() === username);

  /** The oldest give way, so that a crowd can't keep out somebody who signs in at once. */
  function keepNewest(username: string, most: number) {
    for (const connection of connectionsOf(username).slice(0, -most)) {
      connections.delete(connection);
      connection.drop();
    }
  }

  function mayDial(account: Account): boolean {
    const spend = dials.get(account) ?? createBudget(MOST_DIALS_A_MINUTE, 60_000);
    dials.set(account, spend);
    return spend();
  }

  function upgrade(request: IncomingMessage, socket: Duplex, head: Buffer) {
    if (held) return void held.push(() => upgrade(request, socket, head));
    const protocols = (request.headers['sec-websocket-protocol'] ?? '').split(',');
    if (!running || !protocols.some((protocol) => protocol.trim() === 'sip')) {
      const status = running ? '400 Bad Request' : '503 Service Unavailable';
      socket.end(`HTTP/1.1 ${status}\r\n\r\n`, () => socket.destroy());
      return;
    }
    sockets.handleUpgrade(request, socket, head, (client) => {
      const onSignIn = () => keepNewest(connection.username(), MOST_CONNECTIONS.ofAccount);
      const connection = createSipConnection(client, {
        accounts,
        dialogs,
        rooms,
        troubles,
        mayDial,
        onSignIn,
      });
      connections.add(connection);
      client.on('close', () => connections.delete(connection));
      keepNewest('', MOST_CONNECTIONS.ofStrangers);
    });
  }

  function stop() {
    running = false;
    for (const connection of connections) connection.drop();
    for (const id of dialogs.keys()) endDialog(dialogs, id);
  }

  function cut() {
    troubles.isPathCut = true;
    for (const { call } of dialogs.values()) call.end();
  }

  function restore() {
    troubles.isPathCut = false;
    for (const client of sockets.clients) client.resume();
    const waiting = held ?? [];
    held = undefined;
    for (const enter of waiting) enter();
  }

  return {
    upgrade,
    addAccount: (account) => void accounts.set(account.username, account),
    removeAccount(username) {
      accounts.delete(username);
      for (const connection of connectionsOf(username)) connection.drop();
      for (const [id, dialog] of dialogs) if (dialog.username === username) endDialog(dialogs, id);
    },
    stop,
    start() {
      running = true;
    },
    cut,
    pause() {
      cut();
      held ??= [];
      for (const client of sockets.clients) client.pause();
    },
    restore,
    answerRenewals(status) {
      troubles.renewal = status;
    },
    isRunning: () => running,
    async close() {
      stop();
      restore();
      await new Promise<void>((resolve) => sockets.close(() => resolve()));
      cleanup();
    },
  };
}
