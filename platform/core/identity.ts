import { UNREGISTERED_NAME, type Party } from '../../src/protocol/connection.ts';
import type { Platform } from './platform.ts';
import type { StoredUser } from './records.ts';

/** Who sent an event, as the tokens say: `id` is the e-mail address, or the service number of a guest. */
export interface Sender extends Party {
  user?: StoredUser;
  /** The number of the client that it came from. */
  serviceId?: string;
}

const LONGEST_NAME = 100;

/** What the sender says about itself is not believed, but for a guest's display name. */
export function identify(
  message: Record<string, any>,
  { signIns, services }: Pick<Platform, 'signIns' | 'services'>,
): Sender | 'expired' | undefined {
  const serviceId = services.find(String(message.serviceToken ?? ''))?.serviceId;
  if (message.token) {
    const user = signIns.user(String(message.token));
    return user ? { id: user.email, name: user.name, user, serviceId } : 'expired';
  }
  if (!serviceId) return undefined;
  const name = String(message.from?.name ?? message.name ?? '')
    .trim()
    .slice(0, LONGEST_NAME);
  return { id: serviceId, name: name || UNREGISTERED_NAME, serviceId };
}
