import { PLATFORMS } from '../../../src/protocol/announcements.ts';
import type { ClientConfig, Party } from '../../../src/protocol/connection.ts';
import type { OnlineStatus } from '../../../src/protocol/contacts.ts';
import type { FromServer } from '../../../src/protocol/contract.ts';
import { ROLES } from '../../../src/protocol/user.ts';
import { FORWARDING, type Records, type StoredUser } from '../records.ts';
import { webSocketOf, type Client, type Payload, type Sockets } from '../sockets.ts';
import { MINUTE, steadyNow } from '../time.ts';
import { reachNow } from './onlineStatus.ts';
import { digest } from './secrets.ts';

const CONFIG: ClientConfig = {
  qrLoginEnabled: true,
  platforms: [...PLATFORMS],
  roles: [...ROLES],
  mediaServer: 'FS',
  av: { iceTimeout: 5, excludedCodecs: { default: ['H264'] } },
  recording: { allow_sync: true, mime_type: 'video/webm;codecs=vp8,opus' },
  remote_service: {
    ref_data: {
      tags: { enabled: true, required: false },
      title: { enabled: true, required: false },
      description: { enabled: true, required: false },
    },
    invite_via: { sms: true, contact: true, email: true },
  },
};

/** Browsers close a page's sockets with this code when the page goes; a lost line has none. */
const GOING_AWAY = 1001;
/**
 * For so long it is known whose client it was. A phone closes its line as soon as it is locked or shows another app,
 * often while its number is read out.
 */
const LONGEST_REST = 5 * MINUTE;

/** The sender of an event, according to the tokens: `id` is the e-mail address, or the service number of a guest. */
export interface Sender extends Party {
  user?: StoredUser;
  /** The number of the client that it came from. */
  serviceId?: string;
}

interface Registration {
  sender: Sender;
  /** When the client came, by the steady clock. */
  since: number;
  serviceToken: string;
  /** Digest of the sign-in token. */
  signIn?: string;
}

/** Where somebody is, or was until a few minutes ago. */
export interface Whereabouts extends Registration {
  /** Not set when its line is away. */
  client?: Client;
  /** When it left, by the steady clock. Not set when they have gone for good. */
  lostAt?: number;
}

type LeaveWatcher = (id: string, forGood: boolean, registration: Registration & { client: Client }) => void;

export type Presence = ReturnType<typeof createPresence>;

/**
 * Which clients are there, and how to reach them: by service number, and by e-mail address when signed in. One client
 * at a time answers to either.
 */
export function createPresence(io: Sockets, { users }: Pick<Records, 'users'>) {
  const registrations = new Map<Client, Registration>();
  const away = new Set<Whereabouts>();
  const leavers: LeaveWatcher[] = [];
  const returners: ((id: string) => void)[] = [];
  const greeters: ((id: string, isNewPage: boolean) => void)[] = [];
  const standIns: ((id: string) => boolean)[] = [];
  let places = 0;

  const isOf = ({ sender }: Registration, id: string) => sender.id === id || sender.serviceId === id;

  const clientOf = (id: string) => {
    for (const [client, registration] of registrations)
      if (isOf(registration, id)) return { client, ...registration };
    return undefined;
  };

  const isOnline = ({ _id = '', email = '' }: Partial<StoredUser>) =>
    clientOf(email) !== undefined || standIns.some((isThere) => isThere(_id));

  /** Whether `caller` can call somebody now. */
  const reachOf = (user: Partial<StoredUser>, caller?: string) =>
    reachNow(user, { isOnline, find: users.get, caller });

  /** Tells everybody in somebody's teams, and nobody else, how they can be reached now. */
  function tellTeams(
    user: StoredUser,
    tell: (client: Client, onlineStatus: OnlineStatus, isOwn: boolean) => void,
  ) {
    const known = users.get(user._id) ?? {};
    const status = reachOf(known);
    // For others it makes no difference who asks, and each answer reads several records.
    const takers = new Set(
      status.isForwardingCalls
        ? users.all().map(({ availability }) => availability?.absence?.calls_forward_to)
        : [],
    );
    for (const [client, { sender }] of registrations) {
      if (!sender.user?.teams.some((team) => user.teams.includes(team))) continue;
      const onlineStatus = takers.has(sender.user._id) ? reachOf(known, sender.user._id) : status;
      tell(client, onlineStatus, sender.user._id === user._id);
    }
  }

  /** Somebody came or went. */
  function tellOthers(user: StoredUser) {
    const { _id, email } = user;
    const event = isOnline(user) ? 'connection:userConnected' : 'connection:userDisconnected';
    tellTeams(user, (client, onlineStatus, isOwn) => isOwn || client.emit(event, { email, onlineStatus }));
    for (const other of users.where(FORWARDING, _id)) tellOfReach(other, new Set([_id]));
  }

  /** Somebody can be reached in another way than before, and so can those whose calls they take. */
  function tellOfReach(user: StoredUser, passed = new Set<string>()) {
    const { _id, availability = {} } = user;
    if (passed.has(_id)) return;
    passed.add(_id);
    tellTeams(user, (client, onlineStatus) =>
      client.emit('availabilty:updated', { user: _id, availability, onlineStatus }),
    );
    for (const other of users.where(FORWARDING, _id)) tellOfReach(other, passed);
  }

  function leave(client: Client, forGood = false) {
    const registration = registrations.get(client);
    if (!registration) return;
    const { sender } = registration;
    registrations.delete(client);
    const last = { ...registration, lostAt: forGood ? undefined : steadyNow() };
    away.add(last);
    setTimeout(() => away.delete(last), LONGEST_REST).unref();
    if (clientOf(sender.id)) return;
    if (sender.user) tellOthers(sender.user);
    for (const tell of leavers) tell(sender.id, forGood, { ...registration, client });
  }

  function enter(client: Client, registration: Registration) {
    const before = registrations.get(client);
    const isNew = before?.sender.id !== registration.sender.id;
    if (isNew) leave(client);
    registrations.set(client, isNew ? registration : { ...registration, since: before.since });
    if (registration.sender.user && isNew) tellOthers(registration.sender.user);
  }

  return {
    clientOf,
    whereabouts: (id: string): Whereabouts | undefined =>
      clientOf(id) ?? [...away].findLast((last) => isOf(last, id)),
    isOnline,
    reachOf,
    tellOthers,
    tellOfReach,
    /** Some people are there without a client, such as the demo's colleagues. */
    addStandIns: (isThere: (id: string) => boolean) => void standIns.push(isThere),
    /** Tells everybody who is signed in. */
    announce<Name extends keyof FromServer>(event: Name, ...payload: Payload<Name>) {
      for (const [client, { sender }] of registrations) if (sender.user) client.emit(event, ...payload);
    },
    connected(client: Client) {
      let forGood = false;
      client.data.place = ++places;
      const socket = webSocketOf(client.conn);
      const noteReason = (code: number) => (forGood = code === GOING_AWAY);
      socket.prependListener('close', noteReason);
      client.on('disconnect', () => {
        // The same WebSocket may carry another client next.
        socket.off('close', noteReason);
        leave(client, forGood);
      });
      client.emit('client:config', CONFIG);
    },
    /** Everybody who is there. */
    all: () => [...registrations].map(([client, registration]) => ({ client, ...registration })),
    /**
     * False when the same browser has a later page. A line that is slow, or is read slowly, tells of its page when that
     * one has long gone, and the person would be thrown out by themselves.
     */
    register(client: Client, { sender, serviceToken, signIn }: Omit<Registration, 'since'>): boolean {
      const isOvertaken = [...registrations].some(
        ([other, { sender: known }]) =>
          known.serviceId === sender.serviceId && other.data.place > client.data.place,
      );
      if (isOvertaken) {
        client.emit('connection:otherInstanceLoggedIn');
        return false;
      }
      for (const [other, { sender: known }] of [...registrations]) {
        if (other === client || (known.id !== sender.id && known.serviceId !== sender.serviceId)) continue;
        leave(other);
        other.emit('connection:otherInstanceLoggedIn');
      }
      enter(client, { sender, serviceToken, signIn, since: steadyNow() });
      return true;
    },
    unregister: (client: Client) => leave(client),
    /** Brings up to date what is noted of a person since they came. */
    accountChanged(user: StoredUser) {
      for (const [client, registration] of [...registrations]) {
        const { sender } = registration;
        if (sender.user?._id !== user._id) continue;
        enter(client, { ...registration, sender: { ...sender, id: user.email, name: user.name, user } });
        client.emit('account:updated');
      }
    },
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
    expired(client: Client, token: string) {
      const ended = digest(token);
      if (client.data.expired === ended) return;
      client.data.expired = ended;
      client.emit('connection:logout', {});
      client.emit('connection:reset');
    },
    send<Name extends keyof FromServer>(id: string, event: Name, ...payload: Payload<Name>) {
      clientOf(id)?.client.emit(event, ...payload);
    },
    /** Tells of everybody whose last client went: for good, or perhaps only out of reach. */
    onLeave(tell: LeaveWatcher) {
      leavers.push(tell);
    },
    arrived(id: string, isNewPage: boolean) {
      for (const tell of greeters) tell(id, isNewPage);
    },
    /** Tells of everybody who is within reach from now on, with a page that is new or was cut off. */
    onArrival(tell: (id: string, isNewPage: boolean) => void) {
      greeters.push(tell);
    },
    returned(id: string) {
      for (const tell of returners) tell(id);
    },
    /** Tells of everybody whose client is back after its line was lost. */
    onReturn(tell: (id: string) => void) {
      returners.push(tell);
    },
  };
}
