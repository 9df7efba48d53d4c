import { HTTPException } from 'hono/http-exception';

import type { Absence, Presence } from '../../../src/protocol/availability.ts';
import { knownZone } from '../../../src/shared/timeZones.ts';
import type { ApiFamily } from '../../core/api.ts';
import { dateOf, found, signedIn, tokenOf } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { ownRecord } from '../account/users.ts';

const LONGEST_TEXT = 1000;

const PRESENCE = { weekdays: 'text', from: 'text', until: 'text', timeZone: 'text' } as const;
const ABSENCE = { calls_forward_to: 'text', from: 'text', until: 'text', message: 'text' } as const;

function presenceOf(value?: Shaped<typeof PRESENCE> | null): Presence | null {
  if (!value) return null;
  const weekdays = value.weekdays ?? '1111111';
  if (!/^[01]{7}$/.test(weekdays)) throw new HTTPException(422, { message: 'InvalidWeekdays' });
  return {
    weekdays,
    from: dateOf(value.from) ?? null,
    until: dateOf(value.until) ?? null,
    timeZone: knownZone(value.timeZone) ?? null,
  };
}

function absenceOf(value?: Shaped<typeof ABSENCE> | null): Absence | null {
  if (!value) return null;
  return {
    calls_forward_to: value.calls_forward_to?.slice(0, LONGEST_TEXT) || null,
    from: dateOf(value.from) ?? null,
    until: dateOf(value.until) ?? null,
    message: value.message?.slice(0, LONGEST_TEXT) ?? '',
  };
}

export const availability: ApiFamily = (route, platform) => {
  const { presence, records } = platform;

  route(
    'PUT /api/users/me/availability',
    { who: signedIn, body: { presence: PRESENCE, absence: ABSENCE } },
    (c, { user, body }) => {
      // What isn't sent stays.
      const { presence: formerPresence = null, absence: formerAbsence = null } = user.availability ?? {};
      const availability = {
        presence: 'presence' in body ? presenceOf(body.presence) : formerPresence,
        absence: 'absence' in body ? absenceOf(body.absence) : formerAbsence,
      };
      const saved = found(records.users.change(user._id, { availability }));
      presence.tellOfReach(saved);
      return ownRecord(saved, tokenOf(c), platform);
    },
  );
};
