// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';

import { forgetCall, rememberCall, returnTo } from './returning.ts';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const browser = { isPhoneApp: false };
const here = { url: `${location.origin}/` };
const own = `${location.origin}/dashboard`;

it.each([
  ['the client, by a typed address', { navigationType: 'push', from: here }, '', true],
  ['itself, by a reload', { navigationType: 'reload', from: null }, '', true],
  ['another site', { navigationType: 'push', from: null }, 'https://elsewhere.example/', false],
  ['another site that hides it', { navigationType: 'replace', from: null }, '', false],
  ['another site that goes back', { navigationType: 'traverse', from: null }, own, false],
  ['the client, in an older browser', undefined, own, true],
  ['anywhere, in an older browser', undefined, '', false],
])('a tab that comes from %s is back in its call at once: %#', (_, activation, referrer, isBack) => {
  vi.stubGlobal('navigation', activation && { activation });
  vi.spyOn(document, 'referrer', 'get').mockReturnValue(referrer);
  rememberCall({ callID: 'c1', wasIn: true, wasHeard: true });
  expect([returnTo('c1', browser), returnTo('c2', browser)]).toEqual([
    isBack ? { wasIn: true, wasHeard: true } : undefined,
    undefined,
  ]);
  rememberCall({ callID: 'c1', wasIn: false, wasHeard: false });
  expect(returnTo('c1', { isPhoneApp: true })).toEqual({ wasIn: false, wasHeard: false });
  forgetCall();
  expect(returnTo('c1', { isPhoneApp: true })).toBeUndefined();
});

it.each([
  [4, true],
  [6, false],
  [-60, false],
])('after %i minutes by the clock the way back is open: %s', (minutes, isOpen) => {
  vi.useFakeTimers();
  rememberCall({ callID: 'c1', wasIn: true, wasHeard: true });
  vi.setSystemTime(Date.now() + minutes * 60_000);
  expect(returnTo('c1', { isPhoneApp: true }) !== undefined).toBe(isOpen);
});
