// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render } from '@testing-library/react';
import dayjs from 'dayjs';
import { use } from 'react';
import { afterEach, expect, it, vi } from 'vitest';

import { KitContext } from '../../kit.ts';
import { DateField } from './DateField.tsx';
import { pickerLanguage } from './pickerLanguage.ts';

afterEach(cleanup);

interface InLanguageProps {
  language: string;
  dayFormat?: string;
  onChange(date: Date | null): void;
}

function InLanguage({ language, dayFormat, onChange }: InLanguageProps) {
  const kit = use(KitContext);
  return (
    <KitContext value={{ ...kit, language, dayFormat }}>
      <DateField startsOpen label="Start" value={new Date(2026, 3, 5)} onChange={onChange} />
    </KitContext>
  );
}

it.each([
  ['en', 'April 2026', 'MTWTFSS', '04/05/2026'],
  ['en', 'April 2026', 'MTWTFSS', '05.04.2026', 'DD.MM.YYYY'],
  ['de', 'April 2026', 'MDMDFSS', '05.04.2026'],
  ['cn', '2026年4月', '一二三四五六日', '2026/04/05'],
  ['sl', 'april 2026', 'PTSČPSN', '05.04.2026'],
])(
  'speaks %s, and its weeks begin on Monday',
  async (language, month, weekdays, date, dayFormat?: string) => {
    const onChange = vi.fn<(date: Date | null) => void>();
    await Promise.all([import('./Picker.tsx'), pickerLanguage(language)]);
    await act(async () => render(<InLanguage {...{ language, dayFormat, onChange }} />));
    // Found by their attributes: to work out every name of a calendar takes seconds here.
    const find = (role: string) => [...document.querySelectorAll(`[role=${role}]`)];
    await vi.waitFor(() => expect(find('columnheader')).toHaveLength(7));
    const days = find('columnheader').map(({ textContent }) => textContent);
    expect(days.join('').toUpperCase()).toBe(weekdays);
    expect(document.querySelector('.MuiPickersCalendarHeader-label')?.textContent).toBe(month);
    // Marks of the writing direction stand between the parts.
    const field = document.querySelector('.date-field')!;
    expect(field.textContent.replace(/[^\d./]/g, '')).toContain(date);
    fireEvent.click(find('gridcell').find(({ textContent }) => textContent === '7')!);
    expect(onChange).toHaveBeenCalledWith(new Date(2026, 3, 7));
  },
);

it('reads an afternoon in Korean, whose hours are counted to twelve', async () => {
  await import('./Picker.tsx');
  const { locale } = await pickerLanguage('ko');
  const written = dayjs(new Date(2026, 3, 5, 15, 7))
    .locale(locale)
    .format('hh:mm A');
  expect(dayjs(written, 'hh:mm A', locale).hour()).toBe(15);
});
