import type { IncomingMessage, RequestListener, Server } from 'node:http';
import type { Socket } from 'node:net';

import { callerOf, peerOf } from '../caller.ts';
import type { Settings } from '../platform.ts';
import { createPace } from './pace.ts';

const NEW_LINES = { share: 0.1, longest: 10_000 };
const UNNOTICED = 1000;
/** Browsers ask one thing at a time on a connection. */
const MOST_UNANSWERED = 8;

/** Lets each address open so many WebSockets a second. More have to wait, far more are refused. */
export function createGate(aSecond: number, settings: Pick<Settings, 'proxy'>) {
  const charge = createPace(NEW_LINES);
  return (request: IncomingMessage, answer: (mayEnter: boolean) => void) => {
    const backlog = charge(callerOf(request, settings), (NEW_LINES.share * 1000) / aSecond);
    if (backlog > NEW_LINES.longest) answer(false);
    else if (backlog > UNNOTICED) setTimeout(answer, backlog - UNNOTICED, true).unref();
    else answer(true);
  };
}

/** Leaves connections for everybody else: each address but the proxy's gets so many at a time. */
export function shareConnections(server: Server, most: number, { proxy }: Pick<Settings, 'proxy'>) {
  const open = new Map<string, number>();
  server.prependListener('connection', (socket: Socket) => {
    const peer = peerOf(socket, proxy);
    if (peer === undefined) return;
    const count = open.get(peer) ?? 0;
    if (count >= most) return void socket.destroy();
    open.set(peer, count + 1);
    socket.once('close', () => {
      const left = open.get(peer)! - 1;
      if (left > 0) open.set(peer, left);
      else open.delete(peer);
    });
  });
}

/** Cuts a connection that keeps asking without reading: one packet can hold a thousand requests. */
export function limitUnanswered(serve: RequestListener): RequestListener {
  const unanswered = new WeakMap<Socket, number>();
  const count = (socket: Socket, more: number) =>
    unanswered.set(socket, (unanswered.get(socket) ?? 0) + more);
  return (request, response) => {
    const { socket } = request;
    if (unanswered.get(socket) === MOST_UNANSWERED) return void socket.destroy();
    count(socket, 1);
    response.once('close', () => count(socket, -1));
    serve(request, response);
  };
}
