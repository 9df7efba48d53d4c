// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';

import { historyStateService } from './historyStateService.ts';

// Both tests use the one localStorage, so a record left by the first could decide the second.
beforeEach(() => localStorage.clear());

test('a screen finds the latest record, once', () => {
  historyStateService.store({ from: 'products' });
  historyStateService.store({ from: 'instructions', catalogState: null });
  // Each of these returns before setItem, null too although its typeof is 'object', so the record
  // of 'instructions' stays.
  for (const value of ['text', 42, null, undefined]) historyStateService.store(value);
  expect(historyStateService.get()).toEqual({ from: 'instructions', catalogState: null });
  expect(historyStateService.get()).toBeNull();
});

test('full storage holds nobody up, and leaves no older record behind', () => {
  historyStateService.store({ from: 'products' });
  // Only writing fails here. removeItem reaches the real localStorage, the one that get reads, so
  // the final null proves the removal.
  const full = {
    setItem() {
      throw new Error('QuotaExceededError');
    },
    removeItem: (key: string) => localStorage.removeItem(key),
  };
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  historyStateService.store({ from: 'instructions' }, full);
  expect(report).toHaveBeenCalledOnce();
  expect(historyStateService.get()).toBeNull();
});
