import { expect, it, vi } from 'vitest';

import {
  writeDate,
  writeDotted,
  writeDottedDay,
  writeMoment,
  writePointedDate,
  writeSortable,
  writeTime,
} from './dates.ts';

const writeAll = (date: Date, language: string) =>
  [writeDate, writeTime, writePointedDate, writeMoment].map((write) =>
    write(date, language).replace(/\s/g, ' '),
  );

it.each([
  ['en', ['5 April 2024', '02:30 PM', '5. Apr 2024', '5 Apr 2024 02:30 PM']],
  ['de', ['5. April 2024', '14:30', '5. Apr 2024', '5. Apr. 2024 14:30']],
  ['cn', ['2024年4月5日', '14:30', '2024年4月5日', '2024年4月5日 14:30']],
  ['hu', ['2024. április 5.', '14:30', '2024. ápr. 5.', '2024. ápr. 5. 14:30']],
  ['fa', ['5 آوریل 2024', '14:30', '5 آوریل 2024', '5 آوریل 2024 14:30']],
  ['th', ['5 เมษายน ค.ศ. 2024', '14:30', '5 เม.ย. 2024', '5 เม.ย. 2024 14:30']],
])('writes day and time in %s', (language, texts) => {
  expect(writeAll(new Date(2024, 3, 5, 14, 30), language)).toEqual(texts);
});

it('leaves out what is no date', () => {
  expect(writeAll(new Date('soon'), 'en')).toEqual(['', '', '', '']);
});

it.each([
  [new Date(2024, 3, 5, 0, 7), '05.04.2024', '05.04.2024 00:07', '2024-04-05 00:07'],
  [new Date('soon'), '', '', ''],
])('writes %s in numbers', (date, ...texts) => {
  expect([writeDottedDay, writeDotted, writeSortable].map((write) => write(date))).toEqual(texts);
});

it('writes the time of the place where a traveller is', () => {
  const summer = new Date('2026-07-01T12:00:00Z');
  const times = ['Europe/Berlin', 'Africa/Lagos', 'Asia/Tokyo'].map((zone) => {
    vi.stubEnv('TZ', zone);
    return writeTime(summer, 'de');
  });
  vi.unstubAllEnvs();
  expect(times).toEqual(['14:00', '13:00', '21:00']);
});
