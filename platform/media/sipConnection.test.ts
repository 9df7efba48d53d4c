/*
 * Drives one SIP connection over a fake socket, an event emitter that keeps whatever is sent to
 * it, so no network is involved. `ask` emits a request and can return the answer at once, because
 * listeners run before `emit` returns. `signIn` uses it twice, first to be given a nonce and then
 * to send the digest made from it.
 */
import { createHash } from 'node:crypto';
import { EventEmitter } from 'node:events';

import { expect, test } from 'vitest';
import type { WebSocket } from 'ws';

import { createRooms } from './rooms.ts';
import { createSipConnection } from './sipConnection.ts';

const md5 = (text: string) => createHash('md5').update(text).digest('hex');

function connect() {
  const answers: string[] = [];
  // `readyState` equals `OPEN`, without which the connection would hold back its answers.
  const socket = Object.assign(new EventEmitter(), {
    OPEN: 1,
    readyState: 1,
    send: (text: string) => answers.push(text),
    // The close event is what stops the ping timer of the connection.
    terminate: () => socket.emit('close'),
  });
  const accounts = new Map(
    ['ann', 'bob'].map((username, index) => [
      username,
      { username, password: 'right', rooms: [`500${index}`] },
    ]),
  );
  createSipConnection(socket as unknown as WebSocket, { accounts, rooms: createRooms() });

  function ask(method: string, uri: string, extra: string[] = []): string {
    const lines = [
      `${method} ${uri} SIP/2.0`,
      'Via: SIP/2.0/WS x.invalid',
      'From: <sip:ann@host>;tag=1',
      'To: <sip:ann@host>',
      'Call-ID: 1',
      `CSeq: 1 ${method}`,
      'Contact: <sip:x@x.invalid;transport=ws>;expires=600',
      ...extra,
    ];
    // The two empty strings end the head with a blank line; without it the message would not count
    // as a request.
    socket.emit('message', Buffer.from([...lines, '', ''].join('\r\n')));
    return answers.at(-1) ?? '';
  }

  // A nonce serves one attempt, so each call fetches a new one, whether the last attempt succeeded
  // or failed.
  function signIn(username: string, password: string): string {
    const nonce = /nonce="(\w+)"/.exec(ask('REGISTER', 'sip:host'))?.[1];
    const secret = md5(`${username}:media:${password}`);
    const response = md5(`${secret}:${nonce}:00000001:c:auth:${md5('REGISTER:sip:host')}`);
    return ask('REGISTER', 'sip:host', [
      `Authorization: Digest username="${username}", realm="media", nonce="${nonce}", ` +
        `uri="sip:host", response="${response}", qop=auth, cnonce="c", nc=00000001`,
    ]);
  }
  return { ask, signIn, close: () => socket.terminate() };
}

test('an account opens its own rooms only, and only after it proved its password', () => {
  const { ask, signIn, close } = connect();
  expect(ask('INVITE', 'sip:5000@host')).toContain(' 403 ');
  expect(signIn('ann', 'wrong')).toContain(' 403 ');
  expect(signIn('eve', 'right')).toContain(' 403 ');
  expect(ask('INVITE', 'sip:5000@host')).toContain(' 403 ');

  const welcome = signIn('ann', 'right');
  expect(welcome).toContain(' 200 ');
  expect(welcome).toContain('Contact: <sip:x@x.invalid;transport=ws>;expires=600');
  // The password is right, but the connection already belongs to ann.
  expect(signIn('bob', 'right')).toContain(' 403 ');
  expect(ask('INVITE', 'sip:5001@host')).toContain(' 403 ');
  expect(ask('INVITE', 'sip:9999@host')).toContain(' 410 ');
  expect(ask('INVITE', 'sip:5000@host')).toContain(' 488 ');
  expect(ask('BYE', 'sip:5000@host')).toContain(' 481 ');
  close();
});
