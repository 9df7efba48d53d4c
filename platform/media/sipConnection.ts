import { randomBytes } from 'node:crypto';

import type { WebSocket } from 'ws';

import { createCall, type Call } from './call.ts';
import { formatChallenge, provesPassword, readCredentials } from './digest.ts';
import type { Rooms } from './rooms.ts';
import { parseOffer } from './sdp.ts';
import {
  formatResponse,
  header,
  parseRequest,
  userOf,
  type SipAnswer,
  type SipRequest,
  type SipStatus,
} from './sipMessage.ts';

const PING_MS = 20_000;
const MOST_CALLS = 4;
const REALM = 'media';

export interface Account {
  username: string;
  password: string;
  /** The numbers it may dial; nothing else opens to it. */
  rooms: string[];
}

interface Dialog {
  call: Call;
  tag: string;
  /** The INVITE that still waits for its answer. */
  asked: SipRequest | null;
}

export interface SipConnection {
  username(): string;
  drop(): void;
}

/** One client: it signs in with its account, then dials rooms. */
export function createSipConnection(
  socket: WebSocket,
  { accounts, rooms }: { accounts: ReadonlyMap<string, Account>; rooms: Rooms },
): SipConnection {
  const dialogs = new Map<string, Dialog>();
  const contact = '<sip:room@media.invalid;transport=ws>';
  let username = '';
  let nonce = '';
  let heard = true;

  const drop = () => socket.terminate();

  /** Also ends those who connect and never sign in. */
  const pings = setInterval(() => {
    if (!heard || !username) return drop();
    heard = false;
    socket.ping();
  }, PING_MS);

  socket.on('pong', () => (heard = true));
  socket.on('error', drop);
  socket.on('close', () => {
    clearInterval(pings);
    for (const { call } of dialogs.values()) call.end();
    dialogs.clear();
  });
  socket.on('message', (data) => {
    heard = true;
    const text = String(data);
    if (text === '\r\n\r\n') return socket.send('\r\n');
    const request = parseRequest(text);
    if (request) handle(request);
  });

  function reply(request: SipRequest, status: SipStatus, answer?: SipAnswer) {
    if (socket.readyState === socket.OPEN) socket.send(formatResponse(request, status, answer));
  }

  function handle(request: SipRequest) {
    const tag = randomBytes(6).toString('hex');
    const id = header(request, 'call-id');
    const dialog = dialogs.get(id);
    switch (request.method) {
      case 'ACK':
        return;
      case 'OPTIONS':
        return reply(request, 200, { tag });
      case 'REGISTER':
        return register(request, tag);
      case 'INVITE':
        return dialog ? renegotiate(request, dialog) : void invite(request, id, tag);
    }
    if (!dialog) return reply(request, 481, { tag });
    switch (request.method) {
      case 'UPDATE':
        return request.body ? renegotiate(request, dialog) : reply(request, 200);
      case 'INFO':
        return reply(request, 200);
      case 'BYE':
        end(id, dialog);
        return reply(request, 200);
      case 'CANCEL':
        reply(request, 200, { tag: dialog.tag });
        if (!dialog.asked) return;
        end(id, dialog);
        return reply(dialog.asked, 487, { tag: dialog.tag });
      default:
        return reply(request, 405, { tag });
    }
  }

  function end(id: string, { call }: Dialog) {
    dialogs.delete(id);
    call.end();
  }

  function register(request: SipRequest, tag: string) {
    const credentials = readCredentials(header(request, 'authorization'));
    const challenge = { realm: REALM, nonce };
    nonce = randomBytes(16).toString('hex');
    if (!challenge.nonce || credentials['nonce'] !== challenge.nonce) {
      const again = formatChallenge({ realm: REALM, nonce });
      return reply(request, 401, { tag, headers: { 'WWW-Authenticate': again } });
    }
    const account = accounts.get(credentials['username'] ?? '');
    if (!account || !provesPassword(credentials, challenge, request, account.password)) {
      return reply(request, 403, { tag });
    }
    // Its calls would go on under another name, and outlast the account that opened them.
    if (username && username !== account.username) return reply(request, 403, { tag });
    username = account.username;
    reply(request, 200, { tag, headers: registered(request) });
  }

  async function invite(request: SipRequest, id: string, tag: string) {
    const number = userOf(request.uri);
    const refusal = refuse(number);
    if (refusal) return reply(request, refusal, { tag });
    const offer = parseOffer(request.body);
    if (!offer) return reply(request, 488, { tag });

    reply(request, 100);
    const dialog: Dialog = { call: createCall({ rooms, number, onLost: drop }), tag, asked: request };
    dialogs.set(id, dialog);
    try {
      const sdp = await dialog.call.answer(offer);
      if (dialogs.get(id) !== dialog) return;
      dialog.asked = null;
      reply(request, 200, { tag, headers: { Contact: contact }, sdp });
    } catch {
      if (dialogs.get(id) !== dialog) return;
      end(id, dialog);
      reply(request, 500, { tag });
    }
  }

  /** "Gone" makes a client give up, so it is only said of a room that nobody can open any more. */
  function refuse(number: string): SipStatus | null {
    if (!username) return 403;
    if (!accounts.get(username)?.rooms.includes(number)) {
      return [...accounts.values()].some(({ rooms }) => rooms.includes(number)) ? 403 : 410;
    }
    return dialogs.size < MOST_CALLS ? null : 486;
  }

  function renegotiate(request: SipRequest, { call }: Dialog) {
    const offer = parseOffer(request.body);
    if (!offer) return reply(request, 488);
    try {
      reply(request, 200, { headers: { Contact: contact }, sdp: call.renegotiate(offer) });
    } catch {
      reply(request, 500);
    }
  }

  return { username: () => username, drop };
}

/** The client finds itself again by its own contact. */
function registered(request: SipRequest): Record<string, string> {
  const contact = header(request, 'contact');
  const expires = /;expires=(\d+)/i.exec(contact)?.[1] ?? (header(request, 'expires') || '600');
  return { Contact: `${contact.replace(/;expires=\d+/i, '')};expires=${expires}` };
}
