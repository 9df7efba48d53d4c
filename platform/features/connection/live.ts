import type { Received } from '../../../src/protocol/connection.ts';
import { textOf } from '../../core/fieldsOf.ts';
import { createTrust } from '../../core/limits/socketLimits.ts';
import type { LiveFamily } from '../../core/live.ts';
import { identify } from '../../core/people/identity.ts';
import type { Sender } from '../../core/people/presence.ts';
import { digest } from '../../core/people/secrets.ts';
import type { Client } from '../../core/sockets.ts';
import { createConferences } from '../calls/conference/conferences.ts';

/** The text that a client heard last: longer than any that events end with. */
const LONGEST_MARK = 2000;

/** A client fetches its new identity 2 s after it was told to. */
const UNTIL_REFRESHED = 4000;

export const registration: LiveFamily = (live, platform) => {
  const { io, presence, service, serviceNumbers } = platform;
  const conferences = service(createConferences);
  const refreshing = new WeakSet<Client>();
  const trust = createTrust();

  /** A service number alone proves nothing. */
  const isStranger = ({ id, user }: Sender) => !user && conferences.withMember(id).length === 0;

  io.use((client, next) => {
    const { auth } = client.handshake;
    const sender = identify(auth, platform);
    // A client first sends what its member drew while the line was lost, and then registers.
    if (sender && sender !== 'expired' && !isStranger(sender)) {
      trust(client, sender.id);
      // Pages that rest in other tabs come back, too, and must not cost the one in use its trust.
      const inUse = presence.clientOf(sender.id);
      if (inUse) trust(inUse.client, sender.id);
    }
    // Only these are kept: the library holds the record as long as the line lives.
    client.handshake.auth = {
      pid: textOf(auth.pid, LONGEST_MARK),
      offset: textOf(auth.offset, LONGEST_MARK),
    };
    next();
  });

  conferences.onMember((_, { id }, isThere) => {
    const device = presence.clientOf(id);
    if (isThere && device) trust(device.client, id);
  });

  /** Gives a client another number. Its own isn't known here, because the data folder is not the one of that time. */
  function startAnew(client: Client) {
    if (refreshing.has(client)) return;
    refreshing.add(client);
    client.emit('connection:refreshServiceInformation');
    setTimeout(() => {
      refreshing.delete(client);
      client.emit('connection:reset');
    }, UNTIL_REFRESHED).unref();
  }

  /** The person has gone on with another device since. */
  function isReplaced({ id, serviceId }: Sender) {
    const device = presence.clientOf(id);
    return device !== undefined && device.sender.serviceId !== serviceId;
  }

  function register(message: Received<'connection:registerConnection'>, client: Client, isNewPage: boolean) {
    const sender = identify(message, platform);
    if (sender === 'expired') return presence.expired(client, textOf(message.token));
    const service = serviceNumbers.find(textOf(message.serviceToken));
    if (!sender || !service || service.serviceId !== message.serviceId) return startAnew(client);
    if (message.isReturning === true && isReplaced(sender)) {
      client.emit('connection:otherInstanceLoggedIn');
      return undefined;
    }
    if (!isStranger(sender)) trust(client, sender.id);
    const signIn = sender.user && digest(textOf(message.token));
    if (!presence.register(client, { sender, serviceToken: service.serviceToken, signIn })) return;
    serviceNumbers.noteUser(service.serviceToken, sender.user?._id);
    const { serviceId, password } = serviceNumbers.find(service.serviceToken) ?? service;
    client.emit('connection:registered', { serviceId, password });
    presence.arrived(sender.id, isNewPage);
    return sender;
  }

  live.open('connection:registerConnection', (message, client) => void register(message, client, true));

  live.open('connection:reRegisterConnection', (message, client) => {
    const sender = register(message, client, false);
    if (sender) presence.returned(sender.id);
  });

  live.open('connection:unregisterConnection', (_, client) => {
    presence.unregister(client);
    client.emit('connection:unregistered');
  });
};
