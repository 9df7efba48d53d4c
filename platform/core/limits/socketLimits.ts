import { randomUUID } from 'node:crypto';

import type { ServerOptions } from 'socket.io';
import { WebSocketServer, type ServerOptions as LineOptions } from 'ws';

import { isModestJson } from '../json.ts';
import type { Settings } from '../platform.ts';
import { webSocketOf, type Client, type Connection, type Sockets } from '../sockets.ts';
import { createGate } from './connectionLimits.ts';
import { createPace, workFor } from './pace.ts';

/** 500 small messages a second, or 1 MB. */
const ONE_LINE = { share: 0.05, longest: 15_000 };
/** A backlog of this size makes no line wait. It is more than a whole speed test. */
const UNNOTICED = 5000;
const ALL_LINES = { share: 0.5, longest: 2000 };
/** Above this backlog of all together, each line waits for the rest to be paid, but never longer than for its own. */
const CROWDED = 1000;
const NEW_LINES_A_SECOND = 100;

const MEGABYTE = 1024 * 1024;
/** The state of a 3D viewer with many strokes. */
const LARGEST_MESSAGE = 10 * MEGABYTE;
const LARGEST_OF_STRANGERS = 64 * 1024;
/** Lines of one person: that of the page in use, and some that rest or were just lost. */
const MOST_TRUSTED = 5;
/** Room for one such message, and for many times what the largest speed test sends at once. */
const MOST_UNREAD = LARGEST_MESSAGE + 8 * MEGABYTE;

/** At the usual price one large message, passed on to a few members, would cost its sender the line. */
const workOfPassingOn = (bytes: number) => workFor(Math.min(bytes, MEGABYTE));
const workOfReading = (bytes: number) => workFor(Math.min(bytes, MEGABYTE + (bytes - MEGABYTE) / 4));

/** Reads one message of a client at a time, so that other clients, requests and media get their turn in between. */
class TakingTurns extends WebSocketServer {
  constructor(options: LineOptions) {
    super({ ...options, allowSynchronousEvents: false });
  }
}

/** The options of the socket server: how large a stranger's message may be, and how fast new lines may come. */
export function socketOptions(settings: Pick<Settings, 'proxy'>): Partial<ServerOptions> {
  const gate = createGate(NEW_LINES_A_SECOND, settings);
  return {
    wsEngine: TakingTurns,
    maxHttpBufferSize: LARGEST_OF_STRANGERS,
    allowRequest: (request, answer) =>
      gate(request, (mayEnter) => answer(mayEnter ? null : 'TooManyRequests', mayEnter)),
  };
}

/** Has the line's receiver refuse larger messages before they fill the memory. */
function limitMessages(line: Connection, largest: number) {
  const socket = webSocketOf(line);
  const receiver = Reflect.get(socket, '_receiver');
  Reflect.set(receiver, '_maxPayload', largest);
  if (Reflect.get(receiver, '_totalPayloadLength') > largest) socket.terminate();
}

/** Lets people say more than strangers, each over the lines that they have used last. */
export function createTrust() {
  const trusted = new Map<Connection, string>();
  return function trust({ conn }: Pick<Client, 'conn'>, person: string) {
    if (!trusted.delete(conn)) conn.once('close', () => trusted.delete(conn));
    trusted.set(conn, person);
    limitMessages(conn, LARGEST_MESSAGE);
    const own = [...trusted.keys()].filter((line) => trusted.get(line) === person);
    for (const line of own.slice(0, -MOST_TRUSTED)) {
      trusted.delete(line);
      limitMessages(line, LARGEST_OF_STRANGERS);
    }
  };
}

/** A line pays for what it sends and for what that makes the platform send. Who sends too fast is read slower. */
export function limitLines(io: Sockets) {
  const chargeLine = createPace(ONE_LINE);
  const chargeAll = createPace(ALL_LINES);
  const payers = new WeakMap<Connection, (work: number) => void>();
  let workOfSending = 0;

  io.engine.on('connection', (line: Connection) => {
    const socket = webSocketOf(line);
    const key = randomUUID();
    let unread = 0;
    let resuming: NodeJS.Timeout | undefined;

    function cut() {
      line.close(true);
      socket.terminate();
    }

    function pay(work: number) {
      const backlog = chargeLine(key, work);
      if (backlog > ONE_LINE.longest) return cut();
      const crowd = chargeAll('', work) - CROWDED;
      const wait = Math.max(backlog - UNNOTICED, Math.min(backlog, crowd));
      if (wait <= 0) return;
      // Paused, a line that is closing would stay until all that it sent is read.
      if (line.readyState !== 'open') return cut();
      socket.pause();
      clearTimeout(resuming);
      resuming = setTimeout(() => socket.resume(), wait);
    }

    payers.set(line, pay);
    // This runs before the library's own listener, which parses nothing of a line that was cut.
    socket.prependListener('message', (message: Buffer, isBinary) => {
      // No client sends anything binary, and the library would wait for the rest of it for ever.
      if (!isBinary && isModestJson(message)) pay(workOfReading(message.length));
      else cut();
    });
    line.on('packetCreate', ({ data }: { data?: string | Buffer }) => {
      const size = data?.length ?? 0;
      workOfSending += workOfPassingOn(size);
      unread += size;
      // The line isn't cut at once, since the sender may be in the middle of telling everybody.
      if (unread > MOST_UNREAD) queueMicrotask(cut);
    });
    line.on('flush', () => (unread = 0));
    line.once('close', () => {
      clearTimeout(resuming);
      socket.resume();
    });
  });

  return function onAccountOf(client: Client, handle: () => void) {
    workOfSending = 0;
    handle();
    if (workOfSending > 0) payers.get(client.conn)?.(workOfSending);
  };
}
