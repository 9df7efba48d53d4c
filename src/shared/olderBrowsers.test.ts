import { afterEach, expect, it } from 'vitest';

import { equipOlderBrowsers } from './olderBrowsers.ts';

const { any } = AbortSignal;
const { canParse } = URL;
afterEach(() => {
  Object.assign(AbortSignal, { any });
  Object.assign(URL, { canParse });
});

it('gives an older browser what it lacks', () => {
  Reflect.deleteProperty(AbortSignal, 'any');
  Reflect.deleteProperty(URL, 'canParse');
  equipOlderBrowsers();

  const [first, second] = [new AbortController(), new AbortController()];
  const either = AbortSignal.any([first.signal, second.signal]);
  expect(either.aborted).toBe(false);
  second.abort('enough');
  expect([either.aborted, either.reason]).toEqual([true, 'enough']);
  expect(AbortSignal.any([first.signal, second.signal]).reason).toBe('enough');
  expect([URL.canParse('https://a.example'), URL.canParse('a')]).toEqual([true, false]);
});
