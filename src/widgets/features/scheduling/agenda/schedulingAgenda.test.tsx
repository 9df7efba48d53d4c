// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { showScreen } from '../../instructions/testing.tsx';
import SchedulingAgenda from './SchedulingAgenda.tsx';

const DAY = 24 * 60 * 60_000;

test.each([
  ['the next call', [-400, -2, 3, 9], 3],
  ['the last one, when none is to come', [-400, -9, -2], -2],
])('opens at %s', async (_, days, shown) => {
  const calls = days.map((day) => ({
    _id: `${day}`,
    callID: `${day}`,
    title: `${day}`,
    startDate: new Date(Date.now() + day * DAY).toISOString(),
  }));
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView').mockReturnValue();
  await showScreen(<SchedulingAgenda />, {
    'GET callControl-scheduling': calls,
    'GET callControl-scheduling/get/config': { scheduling: {} },
  });
  await screen.findByText(`${shown}`, { selector: 'h3' });
  await vi.waitFor(() => expect(scroll).toHaveBeenCalled());
  const [day] = scroll.mock.contexts as HTMLElement[];
  expect(day?.querySelector('h3')?.textContent).toBe(`${shown}`);

  fireEvent.change(screen.getByRole('searchbox'), { target: { value: 'Nobody' } });
  await screen.findByText('No data available.');
  expect(screen.queryByText(/no service sessions scheduled/)).toBeNull();
});
