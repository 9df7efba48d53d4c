// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';

import { startWidgets } from '../../../app/testing.ts';
import { WidgetsContext } from '../../../app/useWidgets.ts';
import SchedulingAgenda from './SchedulingAgenda.tsx';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const DAY = 24 * 60 * 60_000;

test.each([
  ['the next call', [-400, -2, 3, 9], 3],
  ['the last one, when none is to come', [-400, -9, -2], -2],
])('opens at %s', async (_, days, shown) => {
  const { widgets } = startWidgets();
  const calls = days.map((day) => ({
    _id: `${day}`,
    callID: `${day}`,
    title: `${day}`,
    startDate: new Date(Date.now() + day * DAY).toISOString(),
  }));
  vi.spyOn(widgets.restClient, 'call').mockImplementation((async (name: string) =>
    name.endsWith('config') ? { scheduling: {} } : calls) as never);
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView').mockReturnValue();
  render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <SchedulingAgenda />
      </Provider>
    </WidgetsContext>,
  );
  await screen.findByText(`${shown}`, { selector: 'h3' });
  await vi.waitFor(() => expect(scroll).toHaveBeenCalled());
  const [day] = scroll.mock.contexts as HTMLElement[];
  expect(day?.querySelector('h3')?.textContent).toBe(`${shown}`);
});
