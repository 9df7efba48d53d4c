import type { Server, Socket } from 'socket.io';

import { PLATFORMS } from '../../src/protocol/announcements.ts';
import type { ClientConfig } from '../../src/protocol/connection.ts';
import { ROLES } from '../../src/protocol/user.ts';
import { onlineStatusOf } from '../features/contacts/contacts.ts';
import type { Sender } from './identity.ts';
import type { Records, StoredUser } from './records.ts';

const CONFIG: ClientConfig = {
  qrLoginEnabled: true,
  platforms: [...PLATFORMS],
  roles: [...ROLES],
  mediaServer: 'FS',
  av: { iceTimeout: 5, excludedCodecs: { default: ['H264'] } },
};

const SIGNED_IN = 'signed in';
/** Browsers close a page's sockets with this code when the page goes; a lost line has none. */
const GOING_AWAY = 1001;

interface Registration {
  sender: Sender;
  servicePassword: string;
  /** Digest of the sign-in token. */
  signIn?: string;
}

export type Presence = ReturnType<typeof createPresence>;

/**
 * Which clients are there, and how to reach them: by service number, and by e-mail address when signed in. One client
 * at a time answers to either.
 */
export function createPresence(io: Server, { users }: Pick<Records, 'users'>) {
  const registrations = new Map<Socket, Registration>();
  const leavers: ((id: string, forGood: boolean) => void)[] = [];

  const clientOf = (id: string) => {
    for (const [client, registration] of registrations) {
      const { sender } = registration;
      if (sender.id === id || sender.serviceId === id) return { client, ...registration };
    }
    return undefined;
  };

  /** Somebody came or went, which concerns nobody outside their teams. */
  function tellOthers({ _id, email, teams }: Pick<StoredUser, '_id' | 'email' | 'teams'>, online: boolean) {
    const event = online ? 'connection:userConnected' : 'connection:userDisconnected';
    const onlineStatus = onlineStatusOf(users.get(_id) ?? {}, online);
    for (const [client, { sender }] of registrations) {
      const isContact = sender.id !== email && sender.user?.teams.some((team) => teams.includes(team));
      if (isContact) client.emit(event, { email, onlineStatus });
    }
  }

  function leave(client: Socket, forGood = false) {
    const registration = registrations.get(client);
    if (!registration) return;
    const { sender } = registration;
    registrations.delete(client);
    client.leave(SIGNED_IN);
    if (clientOf(sender.id)) return;
    if (sender.user) tellOthers(sender.user, false);
    for (const tell of leavers) tell(sender.id, forGood);
  }

  return {
    clientOf,
    tellOthers,
    /** Tells everybody who is signed in. */
    announce(event: string) {
      io.to(SIGNED_IN).emit(event);
    },
    connected(client: Socket) {
      let forGood = false;
      const line = (client.conn.transport as { socket?: NodeJS.EventEmitter }).socket;
      line?.prependOnceListener('close', (code: number) => {
        forGood = code === GOING_AWAY;
      });
      client.on('disconnect', () => leave(client, forGood));
      client.emit('client:config', CONFIG);
    },
    register(client: Socket, registration: Registration) {
      const { sender } = registration;
      const before = registrations.get(client);
      for (const [other, { sender: known }] of [...registrations]) {
        if (other === client || (known.id !== sender.id && known.serviceId !== sender.serviceId)) continue;
        leave(other);
        other.emit('connection:otherInstanceLoggedIn');
      }
      if (before && before.sender.id !== sender.id) leave(client);
      registrations.set(client, registration);
      if (!sender.user || before?.sender.id === sender.id) return;
      tellOthers(sender.user, true);
      client.join(SIGNED_IN);
    },
    unregister: (client: Socket) => leave(client),
    /**
     * Calls must not reach the client of somebody who signed out: it registers again as a guest. `ended` is the digest
     * of the token.
     */
    signedOut(ended: string) {
      for (const [client, { signIn }] of [...registrations]) {
        if (signIn !== ended) continue;
        leave(client, true);
        client.emit('connection:reset');
      }
    },
    /** Tells a client once that its sign-in is over; afterwards it registers as a guest. */
    expired(client: Socket, token: string) {
      if (client.data.expired === token) return;
      client.data.expired = token;
      client.emit('connection:logout', {});
      client.emit('connection:reset');
    },
    send(id: string, event: string, payload?: unknown) {
      clientOf(id)?.client.emit(event, payload);
    },
    /** Tells of everybody whose last client went: for good, or perhaps only out of reach. */
    onLeave(tell: (id: string, forGood: boolean) => void) {
      leavers.push(tell);
    },
  };
}
