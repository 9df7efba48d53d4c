// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import SideNavigation from './SideNavigation.tsx';

afterEach(cleanup);

const expert = { role: 'expert', name: 'Erik' } as const;
/**
 * The click runs inside an async `act`, so promises that it starts can settle before the test goes
 * on. The sign-out cases need this, as they answer the question through a promise.
 */
const press = (name: string) => act(async () => void fireEvent.click(screen.getByRole('button', { name })));

it('offers what the person may open, and closes before it opens', async () => {
  const { shell, show, opened } = await testShell({ user: expert, features: ['CONTACTS'] });
  const { panels } = shell;
  panels.toggle('navigation');
  show(<SideNavigation />);
  expect(screen.queryByRole('button', { name: 'feature.title.chat' })).toBeNull();
  // The mock returns whether no panel was open at the moment of the call.
  // `toHaveReturnedWith(true)` below therefore proves the order, closing first and opening second,
  // which the call alone would not show.
  opened.mockImplementation(() => panels.open.get() === null);
  await press('feature.title.remote_service');
  expect(opened).toHaveBeenCalledWith('PROVIDE_SERVICE');
  expect(opened).toHaveReturnedWith(true);
});

// A rejection without an Error counts as a no, so logout is called 0 times. A rejection with an
// Error means that the question failed, and the person is signed out all the same.
it.each([
  ['agrees', async () => {}, 1],
  ['thinks again', () => Promise.reject(undefined), 0],
  ['cannot be asked', () => Promise.reject(new Error('No line')), 1],
])('signs out when the person %s', async (_, answer, times) => {
  const { show, shell } = await testShell({ user: expert });
  vi.spyOn(shell.dialogs, 'show').mockImplementation(answer);
  const logout = vi.spyOn(shell.auth, 'logout');
  show(<SideNavigation />);
  await press('feature.title.logout');
  expect(logout).toHaveBeenCalledTimes(times);
});

it('keeps a call from being left by accident', async () => {
  const { shell, show, enterCall } = await testShell({
    page: 'conference',
    user: { ...expert, hasAdminPrivileges: true },
    features: ['ADMIN', 'ACCOUNT_SETTINGS', 'CONNECTION_SETTINGS'],
  });
  await enterCall('c');
  // A dialog that was open in between changes nothing.
  shell.feature.open('CONNECTION_SETTINGS');
  // The conference is now the current page again, although the feature opened last was a dialog.
  await act(async () => shell.dialogs.cancelAll());
  show(<SideNavigation />);
  const disabled = screen
    .getAllByRole('button')
    .filter((button) => (button as HTMLButtonElement).disabled)
    .map((button) => button.getAttribute('aria-label'));
  // The comparison is exact and follows the order in the page, so a further disabled button would
  // fail the test too.
  expect(disabled).toEqual([
    'feature.title.remote_service',
    'feature.title.administration',
    'feature.title.logout',
  ]);
});
