// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { fakeFrame } from '../fakeFrame.tsx';
import SideNavigation from './SideNavigation.tsx';

afterEach(cleanup);

const expert = { role: 'expert', name: 'Erik' };
const press = (name: string) => act(async () => void fireEvent.click(screen.getByRole('button', { name })));

it('offers what the person may open, and closes before it opens', async () => {
  const { show, panels, opened } = fakeFrame({ user: expert, features: ['REMOTE_SERVICE', 'CONTACTS'] });
  panels.toggle('navigation');
  show(<SideNavigation />);
  expect(screen.queryByRole('button', { name: 'CHAT' })).toBeNull();
  opened.mockImplementation(() => panels.open.get() === null);
  await press('REMOTE_SERVICE');
  expect(opened).toHaveBeenCalledWith('PROVIDE_SERVICE');
  expect(opened).toHaveReturnedWith(true);
});

it.each([
  ['agrees', async () => {}, 1],
  ['thinks again', () => Promise.reject(undefined), 0],
  ['cannot be asked', () => Promise.reject(new Error('No line')), 1],
])('signs out when the person %s', async (_, answer, times) => {
  const { show, shell } = fakeFrame({ user: expert }, { dialogs: { show: vi.fn(answer) } });
  show(<SideNavigation />);
  await press('LOGOUT');
  expect(shell.auth.logout).toHaveBeenCalledTimes(times);
});

it('keeps a call from being left by accident', () => {
  const { show } = fakeFrame(
    { page: 'CONFERENCE', user: expert, features: ['REMOTE_SERVICE', 'ADMIN', 'ACCOUNT_SETTINGS'] },
    { callControl: { getCallID: () => 'c' } },
  );
  show(<SideNavigation />);
  const disabled = screen
    .getAllByRole('button')
    .filter((button) => (button as HTMLButtonElement).disabled)
    .map((button) => button.getAttribute('aria-label'));
  expect(disabled).toEqual(['REMOTE_SERVICE', 'ADMIN', 'LOGOUT']);
});
