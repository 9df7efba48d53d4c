// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react';
import { Suspense, type ComponentType, type PropsWithChildren } from 'react';
import { afterEach, expect, test, vi } from 'vitest';

import { lazyPart, loadPart, usePartsAhead } from './lazyPart.tsx';
import { ErrorBoundary } from './notices/ErrorBoundary.tsx';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  cleanup();
});

test('says that its code was lost, and comes by itself after a short loss when it is opened again', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('fetch', async () => new Response());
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

test('waits no longer than a minute for code that a dead line owes', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  const Part = lazyPart(() => new Promise<{ default: () => null }>(() => {}));
  render(
    <ErrorBoundary errorPage={<p>Lost</p>} onError={() => {}}>
      <Suspense fallback="Waiting">
        <Part />
      </Suspense>
    </ErrorBoundary>,
  );
  await act(() => vi.advanceTimersByTimeAsync(50_000));
  expect(document.body.textContent).toBe('Waiting');
  await act(() => vi.advanceTimersByTimeAsync(10_500));
  expect(document.body.textContent).toBe('Lost');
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

test('a part does not wait for the one around it to be asked for, nor stay away after one failure', async () => {
  let arrive!: (code: { default: ComponentType<PropsWithChildren> }) => void;
  const Outer = lazyPart<PropsWithChildren>(() => new Promise((resolve) => (arrive = resolve)));
  const loadInner = vi.fn(async () => ({ default: () => <p>Inside</p> }));
  const Inner = lazyPart(loadInner.mockRejectedValueOnce(new TypeError('Failed to fetch')));
  const Both = () =>
    usePartsAhead(Outer, Inner) && (
      <Outer>
        <Inner />
      </Outer>
    );
  render(
    <Suspense>
      <Both />
    </Suspense>,
  );
  expect(loadInner).toHaveBeenCalledOnce();

  await act(async () => arrive({ default: ({ children }) => children }));
  await screen.findByText('Inside');
});
