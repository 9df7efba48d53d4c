// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';

import { nameTab } from './workOnDevice.ts';

afterEach(() => vi.unstubAllGlobals());

/** Plays the locks of one browser. A name is held until its page closes. */
function playLocks() {
  const held = new Set<string>();
  const request = (name: string, { signal }: { signal: AbortSignal }, hold: () => void) =>
    new Promise((_, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason));
      if (held.has(name)) return;
      held.add(name);
      hold();
    });
  vi.stubGlobal('navigator', { locks: { request } });
  return held;
}

it('names a tab anew when it is a copy of one that is open, and leaves it its name after a reload', async () => {
  const held = playLocks();
  const first = await nameTab(sessionStorage, 'tab');
  const copy = await nameTab(sessionStorage, 'tab');
  expect(copy).not.toBe(first);
  expect(sessionStorage.getItem('tab')).toBe(copy);
  held.clear();
  expect(await nameTab(sessionStorage, 'tab')).toBe(copy);
});
