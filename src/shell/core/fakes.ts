/** Stand-ins for the server and the device, shared by the tests of the core's services. */

import { TO_SHELL, TO_WIDGETS, type BridgeMessage } from '../../protocol/bridge.ts';
import type { SocketEvents } from '../../protocol/contract.ts';
import { events } from '../../shared/events.ts';
import { isPage } from '../../shared/requests/answers.ts';
import { RequestError, statusOf } from '../../shared/requests/RequestError.ts';
import { detectPlatform, type Platform } from './platform.ts';
import type { AddressBar } from './router/router.ts';
import { httpOver } from './server/http.ts';
import type { Socket } from './server/socket.ts';
import type { Storage } from './storage/storage.ts';

interface FakeRequest {
  call: string;
  body: unknown;
  /** The sign-in that the request went out with. */
  token: string | null;
}

/** Always at `url`. */
export const fakeAddressBar = (url = '/'): AddressBar => ({
  read: () => url,
  write() {},
  steps: () => [],
  step() {},
  catchBack() {},
  onMove() {},
});

/** Answers by "METHOD /path": data, a number for that status as a refusal, or a function for either or a promise. */
export function fakeHttp(storage: Pick<Storage, 'data'>, answers: Record<string, unknown>) {
  const requests: FakeRequest[] = [];
  const http = httpOver(async ({ method, path, body }, { signal, trialToken, mayBePage }) => {
    const call = `${method} ${path}`;
    requests.push({ call, body, token: trialToken ?? storage.data.token });
    const answer = answers[call];
    const data: unknown = await (typeof answer === 'function' ? answer() : answer);
    signal?.throwIfAborted();
    const failure = typeof data === 'number' ? new RequestError(data, '') : data;
    // The real client does the same: what is gone counts as deleted.
    if (method === 'DELETE' && statusOf(failure) === 404) return undefined;
    if (failure instanceof RequestError) throw failure;
    if (!mayBePage && isPage(200, data)) throw new RequestError(0);
    return data;
  });
  return { http, requests, answers };
}

/** A frame whose widgets app answers the handshake; `heard` are the names of the messages it got. */
export function fakeFrame({ isWidgetsApp = true } = {}) {
  const view = new EventTarget();
  const document = Object.assign(new EventTarget(), { defaultView: view, querySelectorAll: () => [] });
  Object.assign(view, { document });
  const heard: string[] = [];
  const say = (eventName: string, content?: unknown) => {
    document.dispatchEvent(new CustomEvent<BridgeMessage>(TO_SHELL, { detail: { eventName, content } }));
  };
  view.addEventListener(TO_WIDGETS, (event) => {
    const { eventName } = (event as CustomEvent<BridgeMessage>).detail;
    heard.push(eventName);
    if (isWidgetsApp && eventName === 'communication:ready') say('communication:ready', true);
  });
  const element = { isConnected: true, contentDocument: document };
  return { element, frame: element as unknown as HTMLIFrameElement, heard, say };
}

export function fakeSocket() {
  const incoming = events<SocketEvents>();
  const sent: [string, unknown][] = [];
  const socket: Socket = {
    connected: false,
    on: incoming.on,
    off: () => {},
    emit: (event, ...[payload]) => sent.push([event, payload]),
    emitUncompressed: (event, ...[payload]) => sent.push([event, payload]),
    connect: () => receive('connect'),
    disconnect: () => receive('disconnect', 'io client disconnect'),
  };
  /** Takes any payload, as the line does: tests send odd ones too. */
  function receive(event: keyof SocketEvents, payload?: unknown) {
    if (event === 'connect') socket.connected = true;
    if (event === 'disconnect') socket.connected = false;
    incoming.send(event, payload as never);
  }
  return { socket, sent, receive };
}

/** A device of which nothing is known but `facts`. */
export const fakePlatform = (facts: Partial<Platform> = {}): Platform => ({
  ...detectPlatform({ userAgent: '', system: '', touchPoints: 0, isDesktopHost: false }),
  ...facts,
});

/** Lets everything run that only waits for answers already given. */
export const settle = () => new Promise<void>((resolve) => setImmediate(resolve));

/** An answer that comes when the test says so. */
export function lateAnswer() {
  let arrive!: (data: unknown) => void;
  const answer = new Promise((resolve) => {
    arrive = resolve;
  });
  return { answer, arrive };
}
