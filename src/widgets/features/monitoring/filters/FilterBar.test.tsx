// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';

import type { DateFieldProps } from '../../../../ui/inputs/dates/DateField.tsx';
import { press, showScreen } from '../../instructions/testing.tsx';
import { createMonitoringActions } from '../monitoringActions.ts';
import { monitoringSlice } from '../monitoringSlice.ts';
import { FilterBar } from './FilterBar.tsx';

vi.mock('../../../../ui/inputs/dates/DateField.tsx', () => ({
  DateField: ({ label, onChange }: DateFieldProps) => (
    <input aria-label={label} onChange={({ target }) => onChange(new Date(target.value))} />
  ),
}));

const quickFilters = { options: [{ type: 'custom', label: 'Custom' }], chosen: 0, choose() {}, renew() {} };

it('either end of a period can be typed first, also beyond the other', async () => {
  const { widgets } = await showScreen(<FilterBar hasEnd quickFilters={quickFilters as never} />);
  const type = (end: string, value: string) =>
    act(() => fireEvent.change(screen.getByLabelText(end), { target: { value } }));
  const period = () => {
    const { filterStartDate, filterEndDate } = monitoringSlice.of(widgets.widgetsStore.getState());
    return [filterStartDate, filterEndDate].map((date) => date?.toDateString().slice(4));
  };
  type('Start date', '2024-10-01T12:00');
  type('End date', '2024-10-31T12:00');
  type('Start date', '2024-11-01T12:00');
  // On its way to the year, what is typed is a date of the first century.
  type('End date', '0024-11-30T12:00');
  type('End date', '2024-11-30T12:00');
  expect(period()).toEqual(['Nov 01 2024', 'Nov 30 2024']);
  type('End date', '2024-09-30T12:00');
  type('Start date', '2024-09-01T12:00');
  expect(period()).toEqual(['Sep 01 2024', 'Sep 30 2024']);
});

it('today can be chosen though the page has been open since yesterday', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 23, 50) });
  onTestFinished(() => void vi.useRealTimers());
  const { widgets } = await showScreen(<FilterBar hasEnd quickFilters={quickFilters as never} />);
  vi.setSystemTime(new Date(2027, 0, 1, 8));
  const field = screen.getByLabelText('End date');
  act(() => field.focus());
  act(() => void fireEvent.change(field, { target: { value: '2027-01-01T12:00' } }));
  const { filterEndDate } = monitoringSlice.of(widgets.widgetsStore.getState());
  expect(filterEndDate?.toDateString()).toBe('Fri Jan 01 2027');
});

it('teams that are still on their way, or asked for again, are not said to be none', async () => {
  const answers: ((answer: unknown) => void)[] = [];
  const { widgets } = await showScreen(<FilterBar hasEnd quickFilters={quickFilters as never} />, {
    'GET monitoring/teams': () => new Promise((answer) => answers.push(answer)),
  });
  const answer = (last: unknown) => act(async () => answers.at(-1)!(last));
  void widgets.service(createMonitoringActions).updateSelectableTeams();
  await press('Add filter');
  expect(screen.queryByText('No data available.')).toBeNull();
  await answer(500);
  await press('Try again');
  expect(screen.queryByText('No data available.')).toBeNull();
  await answer([{ id: 'a', name: 'Service' }]);
  await screen.findByRole('treeitem', { name: /Service/ });
});
