import { HTTPException } from 'hono/http-exception';

import type { Absence, Presence } from '../../../src/protocol/availability.ts';
import type { ApiFamily } from '../../core/api.ts';
import { isRecord } from '../../core/isRecord.ts';
import { dateOf, signedIn, tokenOf } from '../../core/request.ts';
import { ownRecord } from '../account/users.ts';

const LONGEST_MESSAGE = 1000;

function presenceOf(value: unknown): Presence | null {
  if (!isRecord(value)) return null;
  const weekdays = String(value.weekdays ?? '1111111');
  if (!/^[01]{7}$/.test(weekdays)) throw new HTTPException(422, { message: 'InvalidWeekdays' });
  return { weekdays, from: dateOf(value.from) ?? null, until: dateOf(value.until) ?? null, timeZone: null };
}

function absenceOf(value: unknown): Absence | null {
  if (!isRecord(value)) return null;
  return {
    calls_forward_to: value.calls_forward_to ? String(value.calls_forward_to) : null,
    from: dateOf(value.from) ?? null,
    until: dateOf(value.until) ?? null,
    message: String(value.message ?? '').slice(0, LONGEST_MESSAGE),
  };
}

export const availability: ApiFamily = (route, platform) => {
  const { presence, records } = platform;

  route('PUT /api/users/me/availability', async (c, sent) => {
    const user = signedIn(c, platform);
    const body = await sent.body();
    // What isn't sent stays.
    const { presence: formerPresence = null, absence: formerAbsence = null } = user.availability ?? {};
    const availability = {
      presence: 'presence' in body ? presenceOf(body.presence) : formerPresence,
      absence: 'absence' in body ? absenceOf(body.absence) : formerAbsence,
    };
    const saved = records.users.save({ ...user, availability });
    presence.announce('availabilty:updated');
    return ownRecord(saved, tokenOf(c), platform);
  });
};
