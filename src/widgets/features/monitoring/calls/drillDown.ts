import { add, endOf, startOf } from '../calendar.ts';
import { INTERVALS, intervalsFor, type Interval, type Period } from './series.ts';

/** What a chart shows. */
export interface View extends Period {
  interval: Interval;
}

/** The intervals to choose from; a chart without hours shows a single day as one bar. */
export function offered(period: Period, hasHours: boolean): Interval[] {
  const intervals = intervalsFor(period);
  return hasHours ? intervals : intervals.map((interval) => (interval === 'HOURLY' ? 'DAILY' : interval));
}

export const viewOf = ({ startDate, endDate }: Period, hasHours: boolean): View => ({
  startDate,
  endDate,
  interval: offered({ startDate, endDate }, hasHours)[0]!,
});

/** The period one unit before (-1) or after (1). It covers whole units, but one that is shown by days keeps its times. */
export function neighbour({ interval, startDate, endDate }: View, step: 1 | -1): View {
  const { unit } = INTERVALS[interval];
  const [start, end] = [add(unit, startDate, step), add(unit, endDate, step)];
  return interval === 'DAILY'
    ? { interval, startDate: start, endDate: end }
    : { interval, startDate: startOf(unit, start), endDate: endOf(unit, end) };
}
