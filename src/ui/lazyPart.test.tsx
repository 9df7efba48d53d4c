// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react';
import { Suspense } from 'react';
import { afterEach, expect, test, vi } from 'vitest';

import { ErrorBoundary } from './ErrorBoundary.tsx';
import { lazyPart, loadPart } from './lazyPart.tsx';

afterEach(() => vi.useRealTimers());

test('says that its code was lost, and comes by itself after a short loss when it is opened again', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let losses = Infinity;
  const Part = lazyPart(async () => {
    if (losses-- > 0) throw new TypeError('Failed to fetch');
    return { default: () => <p>Here</p> };
  });
  const open = async () => {
    cleanup();
    render(
      <ErrorBoundary errorPage={<p>Lost</p>} onError={() => {}}>
        <Suspense>
          <Part />
        </Suspense>
      </ErrorBoundary>,
    );
    await act(() => vi.advanceTimersByTimeAsync(3000));
    return document.body.textContent;
  };

  expect(await open()).toBe('Lost');
  vi.runOnlyPendingTimers();
  losses = 1;
  expect(await open()).toBe('Here');
});

test('shows no spinner when its code was loaded ahead', async () => {
  const Part = lazyPart(async () => ({ default: () => <p>Here</p> }));
  await loadPart(Part);
  const { container } = render(
    <Suspense fallback="Waiting">
      <Part />
    </Suspense>,
  );
  expect(container.textContent).toBe('Here');
});
