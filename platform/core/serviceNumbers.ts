import { createHash, randomInt } from 'node:crypto';

import type { Records } from './records.ts';
import { digest, newToken } from './secrets.ts';

export type ServiceNumbers = ReturnType<typeof createServiceNumbers>;

/** It follows from the client's token, so it stays the same and is stored nowhere. */
function passwordOf(serviceToken: string) {
  const hash = createHash('sha256').update(`service password of ${serviceToken}`).digest();
  return String(10_000 + (hash.readUInt32BE() % 90_000));
}

/** The service numbers of the clients: each installation keeps its own by its service token. */
export function createServiceNumbers(records: Pick<Records, 'services'>) {
  function freeNumber(): string {
    const number = String(randomInt(100_000_000, 1_000_000_000));
    return records.services.where('number', number).length > 0 ? freeNumber() : number;
  }

  function find(serviceToken: string) {
    const identity = records.services.get(digest(serviceToken));
    return identity && { serviceId: identity.number, password: passwordOf(serviceToken), serviceToken };
  }

  return {
    find,
    create() {
      const serviceToken = newToken();
      const { number } = records.services.save({ _id: digest(serviceToken), number: freeNumber() });
      return { serviceId: number, password: passwordOf(serviceToken), serviceToken };
    },
  };
}
