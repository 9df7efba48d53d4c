// @vitest-environment happy-dom
import { cleanup, fireEvent, screen, within } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import type { NotificationRecord } from '../../../protocol/notifications.ts';
import { testShell } from '../../testing.tsx';
import NotificationCenter from './NotificationCenter.tsx';
import { createNotificationService } from './notificationService.ts';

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

const PATH = '/api/users/me/notifications';

async function setUp(isPhoneApp = false) {
  const { shell, show } = await testShell({
    user: { role: 'expert' },
    platform: { isPhoneApp },
    answers: { [`GET ${PATH}`]: [missed('1', 'Ann', 1), missed('2', 'Ann', 2), missed('3', 'Bob', 3)] },
    tables: { en: { 'views.notification.service.missedCallText': '{{partner}}' } },
  });
  const notifications = shell.service(createNotificationService);
  await notifications.initialize();
  show(<NotificationCenter />);
  return { markAsRead: vi.spyOn(notifications, 'markAsRead') };
}

const entries = () =>
  screen.getAllByRole('article').map(({ textContent }) => /Ann|Bob/.exec(textContent)?.[0]);

it('stacks what belongs together, and goes on with the next entry after one was deleted', async () => {
  await setUp();
  expect(entries()).toEqual(['Bob', 'Ann']);
  fireEvent.click(screen.getByRole('button', { name: /\+1/ }));
  expect(entries()).toEqual(['Bob', 'Ann', 'Ann']);

  const remove = within(screen.getAllByRole('article')[0]!).getByRole('button', { name: /delete/ });
  remove.focus();
  fireEvent.click(remove);
  expect(entries()).toEqual(['Ann', 'Ann']);
  expect(document.activeElement?.tagName).toBe('BUTTON');
});

it('reveals the way to delete when an entry is swiped far enough, in the phone apps', async () => {
  const { markAsRead } = await setUp(true);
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
