import type { SchedulingConfig } from '../../protocol/sessions.ts';

/** Minutes. */
export const LONGEST_CALL = 24 * 60;

/** A client that hasn't asked its server yet goes by these, too. */
export const USUAL_LENGTHS: SchedulingConfig['scheduling'] = {
  timeSpanInMinutesCallDuration: 60,
  timeSpanInMinutesCallMinDuration: 5,
};

export const wholeMinutes = (date: Date | number) => Math.floor(Number(date) / 60_000);

/** Judged in whole minutes: the dates of a scheduled call keep their milliseconds. */
export function isFittingLength(
  start: Date | number,
  end: Date | number,
  config: SchedulingConfig['scheduling'],
) {
  const length = wholeMinutes(end) - wholeMinutes(start);
  return length >= config.timeSpanInMinutesCallMinDuration && length <= LONGEST_CALL;
}
