import type { Socket } from 'socket.io';

import { identify } from '../../core/identity.ts';
import type { LiveFamily } from '../../core/live.ts';
import { digest } from '../../core/secrets.ts';

/** A client fetches its new identity 2 s after it was told to. */
const UNTIL_REFRESHED = 4000;

export const connection: LiveFamily = (platform) => {
  const { presence, conferences, services } = platform;

  /** Its number isn't known here: the data folder is another one than when the client got it. */
  function startAnew(client: Socket) {
    client.emit('connection:refreshServiceInformation');
    const later = setTimeout(() => client.emit('connection:reset'), UNTIL_REFRESHED);
    client.once('disconnect', () => clearTimeout(later));
  }

  function register(message: Record<string, any>, client: Socket) {
    const sender = identify(message, platform);
    if (sender === 'expired') return presence.expired(client, message.token);
    const service = services.find(String(message.serviceToken ?? ''));
    if (!sender || !service || service.serviceId !== message.serviceId) return startAnew(client);
    const signIn = sender.user && digest(message.token);
    presence.register(client, { sender, servicePassword: service.password, signIn });
    client.emit('connection:registered', { serviceId: service.serviceId });
    return sender;
  }

  return {
    open: {
      'connection:registerConnection': register,
      'connection:reRegisterConnection': (message, client) => {
        const sender = register(message, client);
        if (sender) conferences.returned(sender.id);
      },
      'connection:unregisterConnection': (_, client) => {
        presence.unregister(client);
        client.emit('connection:unregistered');
      },
    },
  };
};
