import type { ActiveCall, ConnectedClient } from '../../../../protocol/usage.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';

export const formatParticipants = (participants: ActiveCall['participants']): string =>
  Array.isArray(participants) ? participants.map((one) => String(fieldsOf(one).id ?? '')).join(', ') : '';

/**
 * Makes one record for each service number. A later record of the same number is laid over the first, unless it tells
 * less.
 */
export function mergeClients(clients: readonly ConnectedClient[]): ConnectedClient[] {
  const merged = new Map<string, ConnectedClient>();
  for (const client of clients) {
    const number = String(client.serviceId);
    const known = merged.get(number);
    const tellsLess = known && JSON.stringify(client).length < JSON.stringify(known).length;
    if (!tellsLess) merged.set(number, { ...known, ...client });
  }
  return [...merged.values()];
}
