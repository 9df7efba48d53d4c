// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';

import { showScreen } from '../../instructions/testing.tsx';
import { Dashboard } from './Dashboard.tsx';

it('shows the figures of a server that takes longer than the pause between two questions', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let numberOfCalls = 4710;
  const answer = () =>
    new Promise((resolve) => setTimeout(() => resolve({ numberOfCalls: ++numberOfCalls }), 12_000));
  await showScreen(<Dashboard />, { 'GET monitoring/dashboard': answer });
  await act(() => vi.advanceTimersByTimeAsync(13_000));
  screen.getByText('4711');
  await act(() => vi.advanceTimersByTimeAsync(18_000));
  screen.getByText('4712');
  expect(numberOfCalls).toBe(4712);
});
