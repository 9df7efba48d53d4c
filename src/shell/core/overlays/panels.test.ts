import { expect, it } from 'vitest';

import { events } from '../../../shared/events.ts';
import { state } from '../../../shared/state.ts';
import type { BroadcastMessages } from '../broadcasts.ts';
import type { Guard, Transition } from '../router/router.ts';
import { createPanels } from './panels.ts';

function setUp() {
  const broadcasts = events<BroadcastMessages>();
  const current = state<Transition | null>(null);
  const guards: Guard[] = [];
  const panels = createPanels({ broadcasts, router: { current, before: (guard) => guards.push(guard) } });
  const move = (name: string) => {
    for (const guard of guards) void guard({ name, params: {} });
    current.set({ name, params: {} });
  };
  return { panels, tell: broadcasts.send, hear: broadcasts.on, move };
}

it('shows one panel at a time, and the pop-up for the availability gives way', () => {
  const { panels, tell, hear } = setUp();
  let closed = 0;
  hear('availabilty:directive:close', () => closed++);
  panels.toggle('notifications');
  panels.toggle('navigation');
  expect([panels.open.get(), closed]).toEqual(['navigation', 2]);
  tell('notification:center:close');
  expect(panels.open.get()).toBe('navigation');
  tell('SIDENAVIGATION:ACTION:CLOSE');
  expect(panels.open.get()).toBeNull();
});

it('the menu goes with the page, but not with the first one, which the start opens twice', () => {
  const { panels, move } = setUp();
  panels.toggle('navigation');
  move('DASHBOARD');
  move('DASHBOARD');
  expect(panels.open.get()).toBe('navigation');
  move('CONTACTS');
  expect(panels.open.get()).toBeNull();
});

it('forgets what was unread when the person signs out', () => {
  const { panels, tell } = setUp();
  tell('notification:status', { read: false });
  tell('notification:center:open');
  expect([panels.hasUnread.get(), panels.open.get()]).toEqual([true, 'notifications']);
  tell('AUTH:RESET');
  expect([panels.hasUnread.get(), panels.open.get()]).toEqual([false, null]);
});
