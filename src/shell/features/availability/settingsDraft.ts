import type { AvailabilityRecord } from '../../../protocol/availability.ts';
import { isAway } from '../../../shared/rules/availability.ts';
import { serverNow } from '../../../shared/serverClock.ts';
import { absenceDefaults, decodeWeekdays, encodeWeekdays, presenceDefaults, type Weekday } from './rules.ts';

/** The settings as the dialog's fields hold them. */
export interface SettingsDraft {
  weekdays: readonly Weekday[];
  /** Times of day such as "08:00"; empty for none. */
  startOfWork: string;
  endOfWork: string;
  /** Away from the moment of saving on, without an end. */
  isPermanent: boolean;
  from: Date | null;
  until: Date | null;
  /** Id of the contact who takes the calls; empty for nobody. */
  forwardTo: string;
}

const dateOf = (text?: string | null) => (text ? new Date(text) : null);

const timeOf = (text: string | null) =>
  text ? new Date(text).toLocaleTimeString('en-GB', { hour: '2-digit', minute: '2-digit' }) : '';

/** Only the time of day counts, so any day will do. */
function atTime(time: string): string | null {
  if (!time) return null;
  const [hours = 0, minutes] = time.split(':').map(Number);
  return new Date(new Date().setHours(hours, minutes, 0, 0)).toISOString();
}

export function draftOf(
  availability: Partial<AvailabilityRecord> = {},
  now = new Date(serverNow()),
): SettingsDraft {
  const presence = availability.presence ?? presenceDefaults();
  const { from, until, calls_forward_to } = availability.absence ?? absenceDefaults();
  return {
    weekdays: decodeWeekdays(presence.weekdays),
    startOfWork: timeOf(presence.from),
    endOfWork: timeOf(presence.until),
    isPermanent: !until && isAway(availability, now),
    from: dateOf(from),
    until: dateOf(until),
    forwardTo: calls_forward_to ?? '',
  };
}

export const defaultPresence = (): Partial<SettingsDraft> => {
  const { weekdays, startOfWork, endOfWork } = draftOf();
  return { weekdays, startOfWork, endOfWork };
};

export const defaultAbsence = (): Partial<SettingsDraft> => {
  const { isPermanent, from, until, forwardTo } = draftOf();
  return { isPermanent, from, until, forwardTo };
};

export const isIncomplete = (date: Date | null) => date !== null && Number.isNaN(date.getTime());

export type Fault = 'startOfWork' | 'endOfWork' | 'from' | 'until';

/** The field that needs another look before the settings can be saved. */
export function faultOf(draft: SettingsDraft): Fault | undefined {
  const { startOfWork, endOfWork, isPermanent, from, until } = draft;
  // Working hours count only as a whole.
  if (Boolean(startOfWork) !== Boolean(endOfWork)) return startOfWork ? 'endOfWork' : 'startOfWork';
  if (isPermanent) return undefined;
  if (isIncomplete(from)) return 'from';
  return isIncomplete(until) || (from && until && until <= from) ? 'until' : undefined;
}

/** What the server gets. A week without a working day keeps the former ones, and hours that stay keep their zone. */
export function recordOf(
  draft: SettingsDraft,
  stored: Partial<AvailabilityRecord> = {},
  now = new Date(serverNow()),
): AvailabilityRecord {
  const { weekdays, startOfWork, endOfWork, isPermanent, from, until, forwardTo } = draft;
  const before = stored.presence ?? presenceDefaults();
  const shown = draftOf(stored);
  const keepsHours =
    Boolean(before.timeZone) && startOfWork === shown.startOfWork && endOfWork === shown.endOfWork;
  const presence = {
    ...before,
    weekdays: weekdays.length > 0 ? encodeWeekdays(weekdays) : before.weekdays,
    ...(!keepsHours && {
      from: atTime(startOfWork),
      until: atTime(endOfWork),
      timeZone: new Intl.DateTimeFormat().resolvedOptions().timeZone,
    }),
  };
  const start = isPermanent ? now : from;
  const absence = {
    calls_forward_to: forwardTo || null,
    from: start?.toISOString() ?? null,
    until: (!isPermanent && start && until?.toISOString()) || null,
    message: stored.absence?.message ?? '',
  };
  const isNeeded = absence.calls_forward_to || absence.from || absence.message;
  return { presence, absence: isNeeded ? absence : null };
}
