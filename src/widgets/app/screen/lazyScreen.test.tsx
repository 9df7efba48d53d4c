// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { ErrorBoundary } from '../../../ui/notices/ErrorBoundary.tsx';
import { lazyScreen } from './lazyScreen.tsx';

test('a screen whose code was lost, also ahead of its use, comes when it is opened with a line', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal('fetch', async () => new Response());
  onTestFinished(() => void vi.unstubAllGlobals());
  onTestFinished(() => void vi.useRealTimers());
  let isOnline = false;
  const Screen = lazyScreen(async () => {
    if (!isOnline) throw new TypeError('Failed to fetch');
    return { default: () => <p>Here</p> };
  });
  const open = async () => {
    cleanup();
    render(
      <ErrorBoundary errorPage={<p>Lost</p>} onError={() => {}}>
        <Screen />
      </ErrorBoundary>,
    );
    await act(() => vi.advanceTimersByTimeAsync(3000));
    return document.body.textContent;
  };

  Screen.preload();
  await vi.advanceTimersByTimeAsync(3000);
  expect(await open()).toBe('Lost');
  isOnline = true;
  expect(await open()).toBe('Here');
});
