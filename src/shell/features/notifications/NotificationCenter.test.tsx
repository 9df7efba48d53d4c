// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, within } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import type { NotificationRecord } from '../../../protocol/notifications.ts';
import { state } from '../../../shared/state.ts';
import { ShellContext } from '../../core/useShell.ts';
import NotificationCenter from './NotificationCenter.tsx';

afterEach(cleanup);

const missed = (_id: string, caller: string, hour: number) =>
  ({
    _id,
    category: 'missed_call',
    date: `2024-03-05T0${hour}:00:00Z`,
    is_read: false,
    user: { _id: 'me' },
    metadata: { partner: { id: caller, name: caller } },
  }) as NotificationRecord;

function show(isPhoneApp = false) {
  const notifications = state<readonly NotificationRecord[]>([
    missed('1', 'Ann', 1),
    missed('2', 'Ann', 2),
    missed('3', 'Bob', 3),
  ]);
  const markAsRead = vi.fn<() => Promise<void>>(async () => {});
  const removeNotification = ({ _id }: NotificationRecord) =>
    notifications.set(notifications.get().filter((other) => other._id !== _id));
  const shell: any = {
    app: { toLocaleDateString: () => 'today' },
    panels: {},
    service: () => ({
      notifications,
      status: state('ready'),
      getAction: () => undefined,
      markAsRead,
      removeNotification,
    }),
    platform: { isPhoneApp },
    storage: { data: { credentials: { hostname: '' } } },
    texts: {
      t: (key: string, values = {}) => [key, ...Object.values(values)].join(' '),
      language: state('en'),
    },
  };
  render(
    <ShellContext value={shell}>
      <NotificationCenter />
    </ShellContext>,
  );
  return { markAsRead };
}

const entries = () =>
  screen.getAllByRole('article').map(({ textContent }) => /Ann|Bob/.exec(textContent)?.[0]);

it('stacks what belongs together, and goes on with the next entry after one was deleted', () => {
  show();
  expect(entries()).toEqual(['Bob', 'Ann']);
  fireEvent.click(screen.getByRole('button', { name: /\+1/ }));
  expect(entries()).toEqual(['Bob', 'Ann', 'Ann']);

  const remove = within(screen.getAllByRole('article')[0]!).getByRole('button', { name: /delete/ });
  remove.focus();
  fireEvent.click(remove);
  expect(entries()).toEqual(['Ann', 'Ann']);
  expect(document.activeElement?.tagName).toBe('BUTTON');
});

it('reveals the way to delete when an entry is swiped far enough, in the phone apps', () => {
  const { markAsRead } = show(true);
  const entry = screen.getAllByRole('article')[0]!;
  const front = entry.firstElementChild!;
  const swipe = (distance: number) => {
    fireEvent.pointerDown(front, { clientX: 200 });
    fireEvent.pointerMove(front, { clientX: 200 - distance });
    fireEvent.pointerUp(front);
    return entry.classList.contains('is-actions-visible');
  };
  expect([swipe(55), swipe(56)]).toEqual([false, true]);
  fireEvent.pointerDown(screen.getAllByRole('article')[1]!.firstElementChild!);
  expect(entry.classList.contains('is-actions-visible')).toBe(false);

  fireEvent.click(within(entry).getByRole('button', { name: /Bob/ }));
  expect(markAsRead).toHaveBeenCalledOnce();
  expect(entry.classList.contains('is-expanded')).toBe(false);
});
