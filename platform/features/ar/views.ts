/*
 * Links a member's client with a native AR view that has no sign-in of its own. The member
 * registers a secret first, and the view then registers with the same one; from there events go
 * both ways. Towards the view, the sender must be the member of the pair, and towards the member,
 * it must be the very client registered as the view. A pair ends when its member stops it,
 * registers another secret or is in no call any more.
 */
import type { EventEmitter } from 'node:events';

import type { ToArView } from '../../../src/protocol/ar.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import type { LiveFamily } from '../../core/live.ts';
import { identify } from '../../core/people/identity.ts';
import type { Client } from '../../core/sockets.ts';
import { createConferences } from '../calls/conference/conferences.ts';

/** Somebody who guessed a secret could hear its member, and hang up for them. */
const SECRET = /^[\w-]{32,64}$/;

const TOLD = [
  'cordova-unity:pointer',
  'cordova-unity:state-complete',
  'cordova-unity:participant-state-update',
] satisfies (keyof ToArView)[];

/**
 * `view` is missing until the native side has registered. Events for it are dropped until then.
 */
interface Pair {
  memberID: string;
  view?: Client;
}

/** Passes events between a member's client and its native AR view, which proves itself by the member's secret. */
export const arViews: LiveFamily = (live, platform) => {
  const { presence, service } = platform;
  const conferences = service(createConferences);
  /** The pairs of a member and their AR view, by secret. Each member has one. */
  const pairs = new Map<string, Pair>();

  const isMember = (id: string) => conferences.withMember(id).length > 0;

  // Ends the pairs that match and tells their views. Deleting from a Map during the loop is fine:
  // the remaining entries are still visited.
  function part(isOver: (pair: Pair, secret: string) => boolean) {
    for (const [secret, pair] of pairs) {
      if (!isOver(pair, secret)) continue;
      pairs.delete(secret);
      pair.view?.emit('cordova-unity:stop', { secret });
    }
  }

  conferences.onChange(() => part(({ memberID }) => !isMember(memberID)));

  live.open('cordova-unity:register', (message, client) => {
    // One event serves both sides: a message without a valid identity comes from a view, one with
    // an identity from a member. An expired identity leads to neither a pair nor a stop.
    const secret = textOf(message.secret);
    const sender = identify(message, platform);
    const pair = pairs.get(secret);
    if (!sender) {
      // A view that registers again, for example after a new connection, takes the place of the
      // former one. With a well-formed but unknown secret it is told to stop, as there is no
      // member to serve.
      if (pair) pair.view = client;
      else if (SECRET.test(secret)) client.emit('cordova-unity:stop', { secret });
    } else if (sender !== 'expired' && !pair && SECRET.test(secret) && isMember(sender.id)) {
      // Ends the member's former pair before the new one is added. A secret already in use never
      // gets here, so another member can't take it over.
      part(({ memberID }) => memberID === sender.id);
      pairs.set(secret, { memberID: sender.id });
    }
  });

  live.known('cordova-unity:stop', (message, { id }) => {
    // Both have to match: members end only their own pair, and only by its current secret.
    part(({ memberID }, secret) => memberID === id && secret === message.secret);
  });

  for (const event of TOLD) {
    // Only these parts are passed on: the whole message carries the member's tokens.
    live.known(event, ({ secret, params }, { id }) => {
      const pair = pairs.get(textOf(secret));
      const view: Pick<EventEmitter, 'emit'> | undefined = pair?.memberID === id ? pair.view : undefined;
      view?.emit(event, { secret, params });
    });
  }

  // Names the member only if the message comes from the client registered as the view. Knowing the
  // secret alone isn't enough here.
  const memberOf = (secret: unknown, client: Client) => {
    const pair = pairs.get(textOf(secret));
    return pair?.view === client ? pair.memberID : undefined;
  };

  live.open('cordova-unity:action-request', ({ secret, name, params, isAudioMuted }, client) => {
    const id = memberOf(secret, client);
    if (!id) return;
    // The message is rebuilt from known fields, and the secret isn't sent on. Anything but a real
    // `true` counts as not muted.
    const request = { name: textOf(name), params: fieldsOf(params), isAudioMuted: isAudioMuted === true };
    presence.send(id, 'cordova-unity:action-request', request);
  });

  live.open('cordova-unity:start-complete', ({ secret, isConnected, isErrored, isTimedOut }, client) => {
    const id = memberOf(secret, client);
    if (!id) return;
    // Each flag becomes a real boolean, so a missing one arrives as false.
    presence.send(id, 'cordova-unity:start-complete', {
      isConnected: isConnected === true,
      isErrored: isErrored === true,
      isTimedOut: isTimedOut === true,
    });
  });
};
