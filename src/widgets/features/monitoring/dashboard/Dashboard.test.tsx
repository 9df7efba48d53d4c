// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';

import { keepBookmarks } from '../../../../ui/hooks/testing.ts';
import { press, showScreen } from '../../instructions/testing.tsx';
import MonitoringPage from '../MonitoringPage.tsx';
import { monitoringSlice } from '../monitoringSlice.ts';
import { Dashboard } from './Dashboard.tsx';

it('shows the figures of a server that takes longer than the pause between two questions', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let numberOfCalls = 4710;
  const answer = () =>
    new Promise((resolve) => setTimeout(() => resolve({ numberOfCalls: ++numberOfCalls }), 12_000));
  await showScreen(<Dashboard />, { 'GET monitoring/dashboard': answer });
  await act(() => vi.advanceTimersByTimeAsync(13_000));
  screen.getByText('4711');
  await act(() => vi.advanceTimersByTimeAsync(18_000));
  screen.getByText('4712');
  expect(numberOfCalls).toBe(4712);
});

it('a press on "Last 7 Days" or on the present month means those of today, also after midnight', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 23, 50) });
  onTestFinished(() => void vi.useRealTimers());
  const quickfilter = {
    past_period: { days: [7] },
    calendar_period: { months: [0] },
    default: { period: 'past_period', key: 'days', count: 7 },
  };
  const { widgets } = await showScreen(<MonitoringPage />, {
    'GET monitoring/config': { call_statistic: { enabled: true }, filter: { quickfilter } },
  });
  await act(() => vi.advanceTimersByTimeAsync(1000));
  fireEvent.click(screen.getByRole('tab', { name: 'Call Statistics' }));
  const days = () => {
    const { filterStartDate, filterEndDate } = monitoringSlice.of(widgets.widgetsStore.getState());
    return [filterStartDate, filterEndDate].map((date) => `${date!.getMonth() + 1}/${date!.getDate()}`);
  };
  expect(days()).toEqual(['12/25', '12/31']);
  await act(() => vi.advanceTimersByTimeAsync(20 * 60_000));
  fireEvent.click(screen.getByRole('button', { name: 'Last 7 Days' }));
  expect(days()).toEqual(['12/26', '1/1']);
  fireEvent.click(screen.getByRole('button', { name: 'Quick filter' }));
  fireEvent.click(screen.getByRole('menuitem', { name: 'Jan 2027' }));
  expect(days()).toEqual(['1/1', '1/1']);
});

it('lists of live users stay sorted, and at their page, while people come and go', async () => {
  const { widgets } = await showScreen(<Dashboard />);
  const shownOf = (names: string) => {
    const live = { registered: [...names].map((name) => ({ name })), anonymous: [] };
    const action = monitoringSlice.action('RESPONSE_UPDATE_LIVE_USER_STATISTICS', live);
    act(() => void widgets.widgetsStore.dispatch(action));
    return screen.getAllByRole('cell').map(({ textContent }) => textContent);
  };
  shownOf('ba');
  await press(/^Name/);
  expect(shownOf('cab')).toEqual(['a', 'b', 'c']);
  shownOf('lkjihgfedcba');
  await press(/next page/);
  expect(shownOf('mlkjihgfedcba').slice(0, 3)).toEqual(['k', 'l', 'm']);
  expect(shownOf('ba')).toEqual(['a', 'b']);
});

it('whoever comes back from a call finds the period that they chose', async () => {
  const bookmarks = keepBookmarks();
  const config = {
    call_statistic: { enabled: true, session_details: { enabled: true } },
    filter: { quickfilter: { past_period: { days: [7, 30] } } },
  };
  const open = async () => {
    const { widgets } = await showScreen(
      <MonitoringPage />,
      { 'GET monitoring/config': config },
      { bookmarks },
    );
    await screen.findByRole('tab', { name: 'Call Statistics' });
    return () => monitoringSlice.of(widgets.widgetsStore.getState());
  };
  const before = await open();
  fireEvent.click(screen.getByRole('tab', { name: 'Call Statistics' }));
  for (const name of ['Last 7 Days', 'Custom']) {
    await press('Quick filter');
    fireEvent.click(screen.getByRole('menuitem', { name }));
  }
  const { filterStartDate, filterEndDate } = before();
  // The frame went with its page, and the store with it.
  cleanup();
  const after = await open();
  expect(after()).toMatchObject({ filterStartDate, filterEndDate });
  screen.getByRole('button', { name: 'Custom' });
});
