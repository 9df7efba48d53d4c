import type { UsageSample } from '../../../../protocol/usage.ts';
import { readDate } from '../../callHistory/callEntry.ts';

const DAY = 24 * 60 * 60 * 1000;

/** How far each button looks back. */
export const INTERVALS = { today: DAY, thisweek: 7 * DAY, thismonth: 30 * DAY } as const;

export interface Interval {
  startDate: Date;
  endDate: Date;
}

export const untilNow = (length: number, now = Date.now()): Interval => ({
  startDate: new Date(now - length),
  endDate: new Date(now),
});

/** The interval of the same length right before this one, or with 1 right after it. */
export function moved({ startDate, endDate }: Interval, direction: 1 | -1): Interval {
  const shift = direction * (endDate.getTime() - startDate.getTime());
  return { startDate: new Date(startDate.getTime() + shift), endDate: new Date(endDate.getTime() + shift) };
}

export interface DatedSample extends Omit<UsageSample, 'date'> {
  date: Date;
}

const numberOf = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : 0);

/** Samples without a date stand nowhere on a time axis. */
export const readSamples = (samples: readonly UsageSample[]): DatedSample[] =>
  samples.flatMap((sample) => {
    const date = readDate(sample?.date);
    if (!date) return [];
    const { amountOfUsers, active, missed, amountOfMissed } = sample;
    return {
      date,
      amountOfUsers: numberOf(amountOfUsers),
      active: numberOf(active),
      missed: missed === true,
      amountOfMissed: numberOf(amountOfMissed),
    };
  });

/** The points of the three lines, of the samples from the start to the end, both included. */
export function pointsOf(samples: readonly DatedSample[], { startDate, endDate }: Interval) {
  const shown = samples.filter(({ date }) => date >= startDate && date <= endDate);
  return {
    calls: shown.map(({ date, active }) => ({ date, value: active })),
    withMissed: shown.map(({ date, active, amountOfMissed }) => ({ date, value: active + amountOfMissed })),
    users: shown
      .filter(({ missed }) => !missed)
      .map(({ date, amountOfUsers }) => ({ date, value: amountOfUsers })),
  };
}

const HEAD =
  'date, date_gmt+1, amount_of_users_calling, amount_of_active_calls, is_current_call_missed, amount_of_missed_calls ';

/** Every sample, a line each. The second column is the time in Berlin, as it is written there. */
export function csvOf(samples: readonly DatedSample[]): string {
  const berlin = new Intl.DateTimeFormat('de-DE', {
    timeZone: 'Europe/Berlin',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    second: '2-digit',
  });
  const lines = samples.map(({ date, amountOfUsers, active, missed, amountOfMissed }) =>
    [
      date.toISOString(),
      berlin.format(date).replace(',', ''),
      amountOfUsers,
      active,
      missed ? 1 : 0,
      amountOfMissed,
    ].join(),
  );
  return [HEAD, ...lines].map((line) => `${line}\r\n`).join('');
}
