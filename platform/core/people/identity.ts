import { UNREGISTERED_NAME, type WidgetsEnvelope } from '../../../src/protocol/connection.ts';
import type { Unchecked } from '../../../src/protocol/contract.ts';
import { fieldsOf, textOf } from '../fieldsOf.ts';
import type { Platform } from '../platform.ts';
import type { Sender } from './presence.ts';

const LONGEST_NAME = 100;

/** What the sender says about itself is not believed, but for a guest's display name. */
export function identify(
  message: Unchecked<WidgetsEnvelope & { name: string }>,
  { signIns, serviceNumbers }: Pick<Platform, 'signIns' | 'serviceNumbers'>,
): Sender | 'expired' | undefined {
  const serviceId = serviceNumbers.find(textOf(message.serviceToken))?.serviceId;
  if (message.token) {
    const user = signIns.user(textOf(message.token));
    return user ? { id: user.email, name: user.name, user, serviceId } : 'expired';
  }
  if (!serviceId) return undefined;
  const name = textOf(fieldsOf(message.from).name ?? message.name, LONGEST_NAME).trim();
  return { id: serviceId, name: name || UNREGISTERED_NAME, serviceId };
}
