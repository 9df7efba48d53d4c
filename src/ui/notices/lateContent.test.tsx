// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react';
import { Suspense, useEffect } from 'react';
import { afterEach, expect, test, vi } from 'vitest';

import { state } from '../../shared/state.ts';
import { KitContext, plainKit } from '../kit.ts';
import { lazyPart } from '../lazyPart.tsx';
import { LateContent } from './LateContent.tsx';
import { useLostAnswer } from './useLostAnswer.ts';

// Runs after a failed test too, so fake timers never reach the next one.
afterEach(() => {
  vi.useRealTimers();
  cleanup();
});

test('what was opened without a line comes with it; what is missing then too is told', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  const isLineUp = state(false);
  let isThere = false;
  // Made once for all openings, so a failure it remembers carries over from one to the next.
  const Part = lazyPart(async () => {
    if (!isThere) throw new TypeError('Failed to fetch');
    return { default: () => <p>Here</p> };
  });
  const close = vi.fn<() => void>();
  const fail = vi.fn<(error: unknown) => void>();
  const open = async () => {
    // Takes the former dialog away first; otherwise the queries by role would find two.
    cleanup();
    render(
      <KitContext value={{ ...plainKit, isLineUp }}>
        <dialog open aria-modal tabIndex={-1}>
          <LateContent close={close} onError={fail}>
            <Suspense>
              <Part />
            </Suspense>
          </LateContent>
        </dialog>
      </KitContext>,
    );
    await act(() => vi.advanceTimersByTimeAsync(3000));
  };

  await open();
  screen.getByRole('button', { name: 'general.button.close' }).click();
  // While the line is down a failed load brings up the notice and leaves `onError` alone.
  expect([close.mock.calls.length, fail.mock.calls.length]).toEqual([1, 0]);

  act(() => isLineUp.set(true));
  // The returning line starts a retry that waits for `FAILURE_TIME`. The next step gives the
  // second load time to fail, and with the line up that failure goes to `onError`.
  await act(() => vi.advanceTimersByTimeAsync(1000));
  await act(() => vi.advanceTimersByTimeAsync(3000));
  expect(fail).toHaveBeenCalledOnce();

  act(() => isLineUp.set(false));
  await open();
  // Focus has to be inside the notice when it goes, because only then is it handed to the element
  // with `aria-modal`.
  screen.getByRole('button', { name: 'general.button.tryAgain' }).focus();
  isThere = true;
  act(() => isLineUp.set(true));
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(screen.getByText('Here').isConnected).toBe(true);
  // Escape still closes the window.
  expect(document.activeElement).toBe(screen.getByRole('dialog'));
});

test('what asks by an effect asks again after each return for as long as the answer gets lost', () => {
  const isLineUp = state(false);
  const ask = vi.fn<() => boolean>().mockReturnValue(false);
  function Asking() {
    // This function changes its identity with each new attempt, and that is what makes the effect
    // below run again.
    const loseAnswer = useLostAnswer();
    useEffect(() => {
      if (!ask()) loseAnswer();
    }, [loseAnswer]);
    return null;
  }
  render(
    <KitContext value={{ ...plainKit, isLineUp }}>
      <Asking />
    </KitContext>,
  );
  const times = [false, true, false, true, false, true].map((isUp, place) => {
    if (place === 2) ask.mockReturnValue(true);
    act(() => isLineUp.set(isUp));
    return ask.mock.calls.length;
  });
  // Drawing asks once. The first return asks again and loses the answer, so the second return asks
  // a third time. That one is answered, so the last return asks nothing.
  expect(times).toEqual([1, 2, 2, 3, 3, 3]);
});
