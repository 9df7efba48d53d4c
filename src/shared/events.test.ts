import { expect, test, vi } from 'vitest';

import { events } from './events.ts';
import { state } from './state.ts';

test('a listener hears until it leaves or its signal ends, whatever the others do', () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { on, send } = events<{ count: number }>();
  const heard: string[] = [];
  const life = new AbortController();
  on('count', () => expect.unreachable());
  const leave = on('count', (count) => heard.push(`leaves ${count}`));
  on('count', (count) => heard.push(`ends ${count}`), life);

  send('count', 1);
  leave();
  send('count', 2);
  life.abort();
  on('count', (count) => heard.push(`late ${count}`), life);
  send('count', 3);
  expect(heard).toEqual(['leaves 1', 'ends 1', 'ends 2']);
  expect(logged).toHaveBeenCalledTimes(3);
  logged.mockRestore();
});

test.each([
  [
    'a message',
    () => {
      const { on, send } = events<{ news: void }>();
      return { listen: (hear: () => void) => on('news', hear), tell: () => send('news') };
    },
  ],
  [
    'a changed value',
    () => {
      const value = state({});
      return { listen: value.watch, tell: () => value.set({}) };
    },
  ],
])(
  'who is ended while others hear %s no longer hears it, and who comes then hears the next one',
  (_, make) => {
    const { listen, tell } = make();
    const heard: string[] = [];
    listen(() => {
      leave();
      listen(() => heard.push('late'));
    });
    const leave = listen(() => heard.push('gone'));
    tell();
    expect(heard).toEqual([]);
    tell();
    expect(heard).toEqual(['late']);
  },
);
