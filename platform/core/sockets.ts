import type { DefaultEventsMap, Server, Socket } from 'socket.io';
import type { WebSocket } from 'ws';

import type { FromServer, ToServer } from '../../src/protocol/contract.ts';

type Heard = Record<keyof ToServer, (payload: unknown) => void>;

type Emitted = {
  [Name in keyof FromServer]: undefined extends FromServer[Name]
    ? (payload?: FromServer[Name]) => void
    : (payload: FromServer[Name]) => void;
};

/** What follows the name of an event when it is emitted. */
export type Payload<Name extends keyof FromServer> = Parameters<Emitted[Name]>;

interface Notes {
  /** Clients are numbered as they come, so that one knows who came later even if the clock was set. */
  place: number;
  /** Digest of the token that the client was told to be over. */
  expired?: string;
}

/** The socket server and one of its clients: both emit only what the contract names. */
export type Sockets = Server<Heard, Emitted, DefaultEventsMap, Notes>;
export type Client = Socket<Heard, Emitted, DefaultEventsMap, Notes>;

/** What carries a client's events. */
export type Connection = Client['conn'];

export const webSocketOf = (line: Connection) => Reflect.get(line.transport, 'socket') as WebSocket;
