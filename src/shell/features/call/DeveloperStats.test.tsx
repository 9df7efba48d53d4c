// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import { DeveloperStats } from './DeveloperStats.tsx';
import { reportMedia } from './testing.ts';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('the overlay follows the development mode and shows what flows; closing it ends the mode', async () => {
  const { shell, show } = await testShell();
  vi.useFakeTimers();
  const { container } = show(<DeveloperStats />);
  expect(container.textContent).toBe('');

  shell.storage.set('developmentMode', true);
  reportMedia(shell, { audio: { isSending: true, isConnected: false }, video: { isReceiving: true } });
  await act(() => vi.advanceTimersByTimeAsync(750));
  expect(screen.getAllByText(/^is/).map((line) => line.textContent)).toEqual([
    'isReceivingAudio: false',
    'isReceivingVideo: true',
    'isSendingAudio: false',
    'isSendingVideo: false',
  ]);

  fireEvent.click(screen.getByRole('button'));
  expect([container.textContent, shell.storage.data.developmentMode]).toEqual(['', false]);
});
