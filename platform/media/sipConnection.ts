/*
 * Carries the SIP side of one client's calls: each request from its line goes to `handle`, which
 * looks up the dialog by account and Call-ID and picks the answer. A REGISTER has to succeed
 * before an INVITE can open a room, and both go through the same challenge of nonce and digest.
 * Dialogs live in a map that the caller passes in, so a client that reconnects and signs in again
 * can still steer or end its calls. A dialog enters that map before its media is ready.
 */
import { randomBytes } from 'node:crypto';

import type { WebSocket } from 'ws';

import { createMediaCall, type Call } from './call.ts';
import { formatChallenge, provesPassword, readCredentials } from './digest.ts';
import type { Rooms } from './rooms.ts';
import { parseOffer } from './sdp.ts';
import {
  asksTooShortSession,
  createSessionTimer,
  SHORTEST_SESSION,
  type SessionTimer,
} from './sessionTimer.ts';
import { openSipLine } from './sipLine.ts';
import {
  formatBye,
  formatResponse,
  hasTag,
  header,
  userOf,
  type SipAnswer,
  type SipRequest,
  type SipStatus,
} from './sipMessage.ts';
import type { Troubles } from './troubles.ts';

const MOST_CALLS = 4;
const BRIEF_REGISTRATION = '10';
const REALM = 'media';
const CONTACT = '<sip:room@media.invalid;transport=ws>';

const CHALLENGES = {
  REGISTER: { status: 401, question: 'WWW-Authenticate', answer: 'authorization' },
  INVITE: { status: 407, question: 'Proxy-Authenticate', answer: 'proxy-authorization' },
} as const;

export interface Account {
  username: string;
  password: string;
  /** The numbers it may dial; nothing else opens to it. */
  rooms: string[];
}

/** It outlives the WebSocket on which it began: only a BYE ends it, or the session timer. */
export interface Dialog {
  username: string;
  call: Call;
  tag: string;
  timer: SessionTimer;
  /** The INVITE that still waits for its answer. */
  asked: SipRequest | null;
  /** Its client can still be told something. */
  hasLine(): boolean;
}

export type Dialogs = Map<string, Dialog>;

/**
 * The missing entry tells an `invite` that still waits for its media to stay silent. An unknown id
 * does nothing, so a call may be ended twice.
 */
export function endDialog(dialogs: Dialogs, id: string) {
  const dialog = dialogs.get(id);
  dialogs.delete(id);
  dialog?.timer.stop();
  dialog?.call.end();
}

interface Surroundings {
  accounts: ReadonlyMap<string, Account>;
  /** The dialogs of all clients, by account and Call-ID. */
  dialogs: Dialogs;
  rooms: Rooms;
  troubles: Troubles;
  /** Counts a call of the account, over all its connections. */
  mayDial(account: Account): boolean;
  onSignIn(): void;
}

export interface SipConnection {
  /** Empty until the client has signed in. */
  username(): string;
  drop(): void;
}

/** One client: it signs in with its account, then dials rooms. */
export function createSipConnection(
  socket: WebSocket,
  { accounts, dialogs, rooms, troubles, mayDial, onSignIn }: Surroundings,
): SipConnection {
  const nonces = { REGISTER: '', INVITE: '' };
  let username = '';

  const line = openSipLine(socket, {
    isSignedIn: () => username !== '',
    received: handle,
  });
  const end = (id: string) => endDialog(dialogs, id);

  function reply(request: SipRequest, status: SipStatus, answer?: SipAnswer) {
    line.send(formatResponse(request, status, answer));
  }

  function handle(request: SipRequest) {
    const tag = randomBytes(6).toString('hex');
    // The account is part of the key, so one client can't reach another's call by repeating its
    // Call-ID.
    const id = `${username} ${header(request, 'call-id')}`;
    const dialog = dialogs.get(id);
    // Asking for 90 seconds gets a 422 that names 120 as the least; 120 itself passes, and so does
    // a request that names no time.
    if (['INVITE', 'UPDATE'].includes(request.method) && asksTooShortSession(request)) {
      return reply(request, 422, { tag, headers: { 'Min-SE': String(SHORTEST_SESSION) } });
    }
    switch (request.method) {
      case 'ACK':
        return;
      case 'OPTIONS':
        return reply(request, 200, { tag });
      case 'REGISTER':
        return register(request, tag);
      case 'INVITE':
        // With a dialog, an INVITE goes on to `renegotiate` below; with a tag but no dialog it
        // gets the 481.
        if (!dialog && !hasTag(header(request, 'to'))) return void invite(request, id, tag);
    }
    if (!dialog) return reply(request, 481, { tag });
    switch (request.method) {
      case 'INVITE':
        return renegotiate(request, dialog);
      case 'UPDATE':
        if (request.body) return renegotiate(request, dialog);
        return reply(request, 200, { headers: dialog.timer.refresh(request) });
      case 'INFO':
        return reply(request, 200);
      case 'BYE':
        end(id);
        return reply(request, 200);
      case 'CANCEL':
        reply(request, 200, { tag: dialog.tag });
        // Once the INVITE has its answer, a CANCEL changes nothing. Before that, both requests are
        // answered: the CANCEL with 200, the INVITE with 487.
        if (!dialog.asked) return;
        end(id);
        return reply(dialog.asked, 487, { tag: dialog.tag });
      default:
        return reply(request, 405, { tag });
    }
  }

  /** The account whose password the request proves. Any other request has had its answer. */
  function authenticate(request: SipRequest, method: keyof typeof CHALLENGES, tag: string) {
    const { status, question, answer } = CHALLENGES[method];
    const credentials = readCredentials(header(request, answer));
    // Takes the nonce out before a new one replaces it, so each is good for one attempt, even a
    // failed one. A repeated proof gets a fresh challenge instead of a 403.
    const challenge = { realm: REALM, nonce: nonces[method] };
    nonces[method] = randomBytes(16).toString('hex');
    if (!challenge.nonce || credentials['nonce'] !== challenge.nonce) {
      const again = formatChallenge({ realm: REALM, nonce: nonces[method] });
      reply(request, status, { tag, headers: { [question]: again } });
      return undefined;
    }
    const account = accounts.get(credentials['username'] ?? '');
    // A connection keeps its first account: the calls must end when that one does.
    const isOwn = account && (!username || username === account.username);
    if (isOwn && provesPassword(credentials, challenge, request, account.password)) return account;
    reply(request, 403, { tag });
    return undefined;
  }

  function register(request: SipRequest, tag: string) {
    const account = authenticate(request, 'REGISTER', tag);
    if (!account) return;
    const { renewal } = troubles;
    // The first registration on a connection gets through whatever `renewal` says; a 403 or 503
    // meets only the later ones.
    if (username && renewal && renewal !== 200) return reply(request, renewal, { tag });
    username = account.username;
    reply(request, 200, { tag, headers: registered(request, renewal && BRIEF_REGISTRATION) });
    onSignIn();
  }

  async function invite(request: SipRequest, id: string, tag: string) {
    if (!username) return reply(request, 403, { tag });
    const account = authenticate(request, 'INVITE', tag);
    if (!account) return;
    const number = userOf(request.uri);
    const refusal = refuse(account, number);
    if (refusal) return reply(request, refusal, { tag });
    const offer = parseOffer(request.body);
    if (!offer) return reply(request, 488, { tag });

    reply(request, 100);
    // The timer doesn't run yet: `refresh` starts it along with the 200, and not at all if the
    // client asked for none.
    const timer = createSessionTimer(() => {
      end(id);
      line.send(formatBye(request, tag));
    });
    const call = createMediaCall({ rooms, number });
    const dialog: Dialog = { username, call, tag, timer, asked: request, hasLine: line.isOpen };
    // Stored before the wait, so that a CANCEL or BYE that comes meanwhile finds it.
    dialogs.set(id, dialog);
    try {
      const sdp = await dialog.call.answer(offer);
      // Compares the object, not just the key, since the same Call-ID may have begun another call
      // by now. After a CANCEL the INVITE already had its 487 and must not get a 200 as well.
      if (dialogs.get(id) !== dialog) return;
      dialog.asked = null;
      if (troubles.isPathCut) dialog.call.end();
      reply(request, 200, { tag, headers: { Contact: CONTACT, ...timer.refresh(request) }, sdp });
    } catch {
      if (dialogs.get(id) !== dialog) return;
      end(id);
      reply(request, 500, { tag });
    }
  }

  /** "Gone" makes a client give up, so it is only said of a room that nobody can open any more. */
  function refuse(account: Account, number: string): SipStatus | null {
    if (!mayDial(account)) return 503;
    if (!account.rooms.includes(number)) {
      return [...accounts.values()].some(({ rooms }) => rooms.includes(number)) ? 403 : 410;
    }
    const own = [...dialogs].filter(([, dialog]) => dialog.username === username);
    if (own.length < MOST_CALLS) return null;
    // A map keeps the order of insertion, so this is the oldest call whose client has lost its
    // connection. With four calls, one of them abandoned, the fifth takes its place; with four
    // live ones it gets a 486.
    const [abandoned] = own.find(([, { hasLine }]) => !hasLine()) ?? [];
    if (!abandoned) return 486;
    end(abandoned);
    return null;
  }

  function renegotiate(request: SipRequest, { call, timer }: Dialog) {
    const offer = parseOffer(request.body);
    if (!offer) return reply(request, 488);
    try {
      const sdp = call.renegotiate(offer);
      // The timer is refreshed after the new offer is accepted, so a refused one doesn't prolong
      // the call.
      reply(request, 200, { headers: { Contact: CONTACT, ...timer.refresh(request) }, sdp });
    } catch {
      reply(request, 500);
    }
  }

  return {
    username: () => username,
    drop: line.drop,
  };
}

/** Repeats the client's contact, by which it finds its own entry. */
function registered(request: SipRequest, granted?: string): Record<string, string> {
  // `granted` wins over the time in the contact, that over the Expires header, and 600 is the last
  // resort. `<sip:x>;expires=600` with 10 granted becomes `<sip:x>;expires=10`.
  const contact = header(request, 'contact');
  const asked = /;expires=(\d+)/i.exec(contact)?.[1] ?? (header(request, 'expires') || '600');
  return { Contact: `${contact.replace(/;expires=\d+/i, '')};expires=${granted ?? asked}` };
}
