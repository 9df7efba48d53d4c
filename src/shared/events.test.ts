import { expect, test, vi } from 'vitest';

import { events } from './events.ts';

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

test('who is ended while others hear a message no longer hears it, and who comes then hears the next one', () => {
  const { on, send } = events<{ news: void }>();
  const heard: string[] = [];
  on('news', () => {
    leave();
    on('news', () => heard.push('late'));
  });
  const leave = on('news', () => heard.push('gone'));
  send('news');
  expect(heard).toEqual([]);
  send('news');
  expect(heard).toEqual(['late']);
});
