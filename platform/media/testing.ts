/*
 * Plays a SIP client for tests over a real WebSocket. `connectSip` opens it and queues what
 * arrives; `ask` sends one request and takes the next message as its answer, so requests have to
 * go out one after another. `signIn` and `dial` both run through `prove`, which asks twice: once
 * to be given a nonce, once with the digest made from it.
 */
import { createHash } from 'node:crypto';
import { on, once } from 'node:events';

import { WebSocket } from 'ws';

const md5 = (text: string) => createHash('md5').update(text).digest('hex');
/**
 * The fingerprint has 31 + 1 = 32 bytes, the length of a SHA-256 hash.
 */
export const OFFER = [
  'v=0',
  'm=audio 9 UDP/TLS/RTP/SAVPF 0',
  `a=fingerprint:sha-256 ${'AA:'.repeat(31)}AA`,
  'a=ice-ufrag:theirs',
  'a=ice-pwd:a-secret-of-enough-letters',
].join('\r\n');

export function request(method: string, uri: string, extra: string[] = [], body = '') {
  return [
    `${method} ${uri} SIP/2.0`,
    'Via: SIP/2.0/WS x.invalid',
    'From: <sip:ann@host>;tag=1',
    'To: <sip:ann@host>',
    'Call-ID: 1',
    `CSeq: 1 ${method}`,
    'Contact: <sip:x@x.invalid;transport=ws>;expires=600',
    ...extra,
    '',
    body,
  ].join('\r\n');
}

/** A client of the media server that says what it is told to. */
export async function connectSip(address: string) {
  const socket = new WebSocket(address, 'sip');
  // Listens before the socket opens, so that no early message is lost.
  const messages = on(socket, 'message');
  const dropped = new Promise((resolve) => socket.on('close', () => resolve(true)));
  await once(socket, 'open');

  async function next(): Promise<string> {
    const text = String((await messages.next()).value[0]);
    // A 100 only says that the request is being worked on; the final answer follows.
    return text.startsWith('SIP/2.0 100') ? next() : text;
  }

  function ask(...parts: Parameters<typeof request>) {
    socket.send(request(...parts));
    return next();
  }

  /** Asks, and once more with the proof that the challenge wants. */
  async function prove(
    [username, password]: string[],
    ...[method, uri, extra = [], body]: Parameters<typeof request>
  ) {
    // The first request goes without its body, as the challenge comes before the offer is looked
    // at.
    const nonce = /nonce="(\w+)"/.exec(await ask(method, uri, extra))?.[1];
    const secret = md5(`${username}:media:${password}`);
    const response = md5(`${secret}:${nonce}:00000001:c:auth:${md5(`${method}:${uri}`)}`);
    const proof =
      `${method === 'INVITE' ? 'Proxy-' : ''}Authorization: Digest username="${username}", realm="media", ` +
      `nonce="${nonce}", uri="${uri}", response="${response}", qop=auth, cnonce="c", nc=00000001`;
    return ask(method, uri, [...extra, proof], body);
  }

  return {
    socket,
    dropped,
    next,
    ask,
    signIn: (username: string, password = 'right') => prove([username, password], 'REGISTER', 'sip:host'),
    dial: (room: number, { as = ['ann', 'right'], extra = [] as string[], offer = OFFER } = {}) =>
      prove(as, 'INVITE', `sip:${room}@host`, extra, offer),
  };
}
