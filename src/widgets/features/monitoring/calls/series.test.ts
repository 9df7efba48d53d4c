import { afterEach, describe, expect, it } from 'vitest';

import { endOf, startOf } from '../calendar.ts';
import { neighbour, offered, viewOf } from './drillDown.ts';
import { intervalsFor, peaksOf, seriesOf, startsOf, type Interval } from './series.ts';

const HOME = 'Europe/Berlin';
process.env.TZ = HOME;
afterEach(() => {
  process.env.TZ = HOME;
});

const sum = (before: number, value: number) => before + value;
const days = (from: string, to: string) => ({
  startDate: startOf('days', new Date(`${from}T12:00`)),
  endDate: endOf('days', new Date(`${to}T12:00`)),
});
const session = (startDate: string, endDate = startDate) => ({ startDate, endDate });
const values = (buckets: { label: string; value: number }[]) =>
  Object.fromEntries(buckets.filter(({ value }) => value > 0).map(({ label, value }) => [label, value]));

it.each([
  ['2024-03-15', '2024-03-15', ['HOURLY']],
  // A day of 25 hours.
  ['2024-10-27', '2024-10-27', ['HOURLY']],
  ['2024-03-01', '2024-03-07', ['DAILY']],
  ['2024-03-01', '2024-03-31', ['DAILY', 'WEEKLY']],
  ['2024-03-01', '2024-04-01', ['WEEKLY', 'MONTHLY']],
  ['2024-01-01', '2024-08-01', ['WEEKLY', 'MONTHLY']],
  ['2023-01-01', '2023-12-31', ['MONTHLY']],
  ['2023-01-01', '2024-01-02', ['YEARLY']],
])('from %s to %s bars may stand for %j', (from, to, intervals) => {
  expect(intervalsFor(days(from, to))).toEqual(intervals);
});

describe('the counts', () => {
  it.each<[Interval, zone: string]>([
    ['DAILY', HOME],
    ['WEEKLY', HOME],
    ['MONTHLY', HOME],
    ['YEARLY', HOME],
    // Its clocks change at midnight.
    ['DAILY', 'Asia/Beirut'],
  ])(
    'hold every session of the period once (%s, %s), also across New Year and a clock change',
    (interval, zone) => {
      process.env.TZ = zone;
      const period = days('2023-09-13', '2024-04-18');
      const sessions = [];
      const hours = (Number(period.endDate) - Number(period.startDate)) / 3_600_000;
      for (let hour = 0; hour < hours; hour++) {
        sessions.push(session(new Date(Number(period.startDate) + hour * 3_600_000).toISOString()));
      }
      const bars = seriesOf(interval, period, startsOf(sessions), sum);
      expect(bars.reduce((all, { value }) => all + value, 0)).toBe(sessions.length);
    },
  );

  it('go by hours, weeks of the calendar and days of the month', () => {
    const points = startsOf([
      session('2024-01-07T23:30:00+01:00'),
      session('2024-01-05T09:59:00+01:00'),
      { startDate: '2024-13-05' },
      { startDate: 'today' },
      {},
    ]);
    const period = days('2023-12-20', '2024-01-08');
    expect(values(seriesOf('WEEKLY', period, points, sum))).toEqual({ 1: 2 });
    expect(values(seriesOf('HOURLY', days('2024-01-05', '2024-01-05'), points, sum))).toEqual({ 9: 1 });
    expect(
      seriesOf('DAILY', days('2023-12-20', '2024-01-05'), points, sum).map(({ label }) => label),
    ).toEqual([20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31, 1, 2, 3, 4, 5].map((day) => `${day}.`));
  });
});

it.each([
  ['one over midnight counts on both days', [['05T23:30', '06T00:30']], { '5.': 1, '6.': 1 }],
  [
    'one that runs for days counts on each',
    [['05T10:00', '08T10:00']],
    { '5.': 1, '6.': 1, '7.': 1, '8.': 1 },
  ],
  ['one that ends at midnight leaves the next day alone', [['05T23:00', '06T00:00']], { '5.': 1 }],
  [
    'two that touch did not run together, in whichever order they come',
    [
      ['05T11:00', '05T12:00'],
      ['05T10:00', '05T11:00'],
    ],
    { '5.': 1 },
  ],
  [
    'what runs from the day before adds to the new ones',
    [
      ['05T22:00', '06T09:00'],
      ['06T08:00', '06T10:00'],
      ['06T09:30', '06T09:30'],
    ],
    { '5.': 1, '6.': 2 },
  ],
])('peaks: %s', (_, times, expected) => {
  const points = peaksOf(times.map(([from, to]) => session(`2024-01-${from}:00`, `2024-01-${to}:00`)));
  expect(values(seriesOf('DAILY', days('2024-01-01', '2024-01-10'), points, Math.max))).toEqual(expected);
});

it('a bar opens in the finest interval that divides it, and its neighbours are whole units', () => {
  const march = viewOf(days('2024-03-01', '2024-03-31'), true);
  expect(march.interval).toBe('DAILY');
  const day = viewOf(seriesOf('DAILY', march, [], sum)[14]!, true);
  expect(day).toEqual({ interval: 'HOURLY', ...days('2024-03-15', '2024-03-15') });
  expect(neighbour(day, -1)).toEqual({ interval: 'HOURLY', ...days('2024-03-14', '2024-03-14') });
  expect(neighbour({ ...march, interval: 'MONTHLY' }, 1)).toMatchObject(days('2024-04-01', '2024-04-30'));
  expect(offered(day, false)).toEqual(['DAILY']);
});
