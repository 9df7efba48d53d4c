// @vitest-environment happy-dom
import { act, cleanup, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import RcWrapper from './RcWrapper.tsx';
import { createRcWrapperService } from './rcWrapperService.ts';

afterEach(cleanup);

test('a screen that comes late over a slow line still opens', async () => {
  const { shell, show } = await testShell();
  const frames = shell.service(createRcWrapperService);
  const frame = document.createElement('div') as unknown as HTMLIFrameElement;
  vi.spyOn(frames, 'getIFrameElement').mockReturnValue(frame);
  vi.spyOn(frames, 'dress').mockReturnValue(true);
  vi.spyOn(shell.rcMessenger, 'register').mockReturnValue(true);
  vi.useFakeTimers();
  show(<RcWrapper path="/instructions" />);
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  vi.useRealTimers();
  screen.getByRole('alert');
  await act(async () => void frame.dispatchEvent(new Event('load')));
  expect([screen.queryByRole('alert'), frame.isConnected]).toEqual([null, true]);
});

test('a screen that goes while another app is in front on its behalf leaves no trace of that', async () => {
  const { shell, show } = await testShell();
  const frames = shell.service(createRcWrapperService);
  // This stands in for a real frame, which this DOM would try to load.
  const frame = document.createElement('div') as unknown as HTMLIFrameElement;
  vi.spyOn(frames, 'getIFrameElement').mockReturnValue(frame);
  const { unmount } = show(<RcWrapper path="/conference" />);
  shell.app.state.inIntent = true;
  unmount();
  await vi.waitFor(() => expect(shell.app.state.inIntent).toBe(false));
});
