import type { WebSocket } from 'ws';

import { createBudget } from './budget.ts';
import { header, parseRequest, type SipRequest } from './sipMessage.ts';

const PING_MS = 20_000;
/** Signing in takes two messages, a call about five. */
const MOST_MESSAGES = { ofStranger: 10, ofMember: 200 };
/** Signing in needs a quarter of it. */
const LONGEST_OF_STRANGER = 4096;
const MOST_UNREAD_BYTES = 256 * 1024;

interface LineEvents {
  isSignedIn(): boolean;
  received(request: SipRequest): void;
}

/** The WebSocket of one client. It is dropped when the client talks too much, doesn't read, or falls silent. */
export function openSipLine(socket: WebSocket, { isSignedIn, received }: LineEvents) {
  const strangerMay = createBudget(MOST_MESSAGES.ofStranger, Infinity);
  const memberMay = createBudget(MOST_MESSAGES.ofMember, PING_MS);
  let isHeard = true;
  /** As the first message names it: behind a proxy the socket itself doesn't tell. */
  let transport: string | undefined;

  const drop = () => socket.terminate();
  const isOpen = () => socket.readyState === socket.OPEN;

  /** False for what a dropped client had already sent, too. */
  function admit(): boolean {
    isHeard = true;
    const may = isSignedIn() ? memberMay : strangerMay;
    if (!may() || socket.bufferedAmount > MOST_UNREAD_BYTES) drop();
    return isOpen();
  }

  function send(text: string) {
    if (isOpen()) socket.send(text);
  }

  /** This also ends lines of clients that connect and never sign in. */
  const pings = setInterval(() => {
    if (socket.isPaused) return;
    if (!isHeard || !isSignedIn()) return drop();
    isHeard = false;
    socket.ping();
  }, PING_MS);

  socket.on('ping', admit);
  socket.on('pong', admit);
  socket.on('error', drop);
  socket.on('close', () => clearInterval(pings));
  socket.on('message', (data) => {
    if (!admit()) return;
    const text = String(data);
    if (!isSignedIn() && text.length > LONGEST_OF_STRANGER) return drop();
    if (text === '\r\n\r\n') return send('\r\n');
    const request = parseRequest(text);
    if (!request) return;
    const [named] = header(request, 'via').split(' ');
    transport ??= named;
    // FreeSWITCH doesn't answer a message that names another transport than its socket, either.
    if (named === transport) received(request);
  });

  return { send, drop, isOpen };
}
