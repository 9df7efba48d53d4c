import { createHash, randomInt } from 'node:crypto';

import type { Records } from '../records.ts';
import { writeIfRoom } from '../space.ts';
import { DAY, MINUTE } from '../time.ts';
import { digest, newToken } from './secrets.ts';

export type ServiceNumbers = ReturnType<typeof createServiceNumbers>;

const PASSWORDS = 90_000;

/** The longest that browsers keep the cookie that names a client. */
export const NUMBER_LIFETIME = 400 * DAY;

/** A client takes seconds to show its new password, and a call that dropped is taken up again with the old one. */
const GRACE = MINUTE;

/** The password of a service number. It is computed from the client's token, and stored nowhere. */
function passwordOf(serviceToken: string, shift = 0) {
  const hash = createHash('sha256').update(`service password of ${serviceToken}`).digest();
  return String(10_000 + ((hash.readUInt32BE() + shift) % PASSWORDS));
}

/** For so long a member of a running call can come back with the password that they entered the call with. */
const LONGEST_CALL = DAY;

const stillValid = <Former extends { until: number }>(former: Former[] = [], isInCall = true) =>
  former.filter(({ until }) => until + (isInCall ? LONGEST_CALL : 0) > Date.now());

/** The service numbers of the clients: each installation keeps its own by its service token. */
export function createServiceNumbers(records: Pick<Records, 'services'>) {
  function freeNumber(): string {
    const number = String(randomInt(100_000_000, 1_000_000_000));
    return records.services.where('number', number).length > 0 ? freeNumber() : number;
  }

  function find(serviceToken: string) {
    const identity = records.services.get(digest(serviceToken));
    if (!identity) return undefined;
    return { serviceId: identity.number, password: passwordOf(serviceToken, identity.shift), serviceToken };
  }

  function renewPassword(serviceId: string) {
    const [identity] = records.services.where('number', serviceId);
    if (!identity) return;
    const { shift = 0, former } = identity;
    records.services.save({
      ...identity,
      shift: (shift + randomInt(1, PASSWORDS)) % PASSWORDS,
      former: [...stillValid(former), { shift, until: Date.now() + GRACE }],
    });
  }

  return {
    find,
    /** A client that asks again keeps its number for long. */
    keep(serviceToken: string) {
      writeIfRoom(() => {
        records.services.removeUntil('expires', Date.now());
        records.services.change(digest(serviceToken), { expires: Date.now() + NUMBER_LIFETIME });
      });
      return find(serviceToken);
    },
    create() {
      const serviceToken = newToken();
      const number = freeNumber();
      records.services.save({ _id: digest(serviceToken), number, expires: Date.now() + DAY });
      return { serviceId: number, password: passwordOf(serviceToken), serviceToken };
    },
    /** `isInCall` of somebody who belongs to a call with this client. */
    isPassword(serviceToken: string, password: string, isInCall = false) {
      const identity = records.services.get(digest(serviceToken));
      if (!identity) return false;
      const valid = [identity, ...stillValid(identity.former, isInCall)];
      return valid.some(({ shift }) => passwordOf(serviceToken, shift) === password);
    },
    renewPassword,
    /** The next person at a client has told its password to nobody, and it would switch on their camera. */
    noteUser(serviceToken: string, user = '') {
      const identity = records.services.get(digest(serviceToken));
      if (!identity || identity.user === user) return;
      writeIfRoom(() => {
        if (identity.user !== undefined) renewPassword(identity.number);
        records.services.change(identity._id, { user });
      });
    },
  };
}
