import type { ReactElement } from 'react';

import { writeDate, writeDay } from '../../../shared/dates.ts';
import type { Period } from './calls/series.ts';

/** One date for a single day, else the first and the last. */
function writeDays({ startDate, endDate }: Period, write: (date: Date) => string): string {
  const [start, end] = [write(startDate), write(endDate)];
  return start === end ? start : `${start}\u00a0-\u00a0${end}`;
}

export const writePeriod = (period: Period, language: string) =>
  writeDays(period, (date) => writeDate(date, language));

export const writeShortPeriod = (period: Period, language: string) =>
  writeDays(period, (date) => writeDay(date, language));

interface MomentProps {
  date: Date;
  write(date: Date): string;
}

function Moment({ date, write }: MomentProps) {
  return <time dateTime={date.toISOString()}>{write(date)}</time>;
}

/** A date for a cell. `DataTable` sorts elements by `key`, here the time. */
export const moment = (date: Date, write: MomentProps['write']): ReactElement => (
  <Moment key={date.toISOString()} date={date} write={write} />
);
