import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { createToast } from './toast.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function setUp() {
  const error = vi.fn<() => void>();
  const toast = createToast({ logger: { dev() {}, error }, texts: { t: (text) => text } });
  const shown = () => {
    const current = toast.current.get();
    return current && `${current.text}${current.isFading ? ' (fading)' : ''}`;
  };
  const show = (text: string, delay?: number) => toast.show({ text, delay });
  return { toast, show, shown, error };
}

describe('the toast', () => {
  it('stays fully visible for 3420 ms, fades, and is gone after 3840 ms', () => {
    const { show, shown } = setUp();
    show('A');
    vi.advanceTimersByTime(3419);
    expect(shown()).toBe('A');
    vi.advanceTimersByTime(1);
    expect(shown()).toBe('A (fading)');
    vi.advanceTimersByTime(420);
    expect(shown()).toBeNull();
  });

  it('stays as long as it takes to read', () => {
    const { show, shown } = setUp();
    const text =
      'The server has not answered. It may have been done all the same: please look before you try again.';
    show(text);
    vi.advanceTimersByTime(5500);
    expect(shown()).toBe(text);
    vi.advanceTimersByTime(2000);
    expect(shown()).toBeNull();
  });

  it('gives way to the last of a burst after its fade', () => {
    const { show, shown } = setUp();
    for (const text of ['A', 'B', 'C']) show(text);
    expect(shown()).toBe('A (fading)');
    vi.advanceTimersByTime(420);
    expect(shown()).toBe('C');
    vi.advanceTimersByTime(3840);
    expect(shown()).toBeNull();
  });

  it('can be removed without a fade, and its timer leaves the next one alone', () => {
    const { show, toast, shown } = setUp();
    show('A');
    toast.remove();
    expect(shown()).toBeNull();
    show('B', 0);
    vi.runAllTimers();
    expect(shown()).toBe('B');
  });

  it('that waits to be hidden is replaced at once, and its own hiding leaves the new one alone', () => {
    const { show, toast, shown } = setUp();
    const hideDownload = show('Downloading', 0);
    vi.advanceTimersByTime(60_000);
    expect(shown()).toBe('Downloading');
    show('Saved', 0);
    hideDownload();
    vi.advanceTimersByTime(60_000);
    expect(shown()).toBe('Saved');
    toast.hide();
    vi.advanceTimersByTime(840);
    expect(shown()).toBeNull();
  });

  it('without a text is refused', () => {
    const { show, shown, error } = setUp();
    show('');
    expect(shown()).toBeNull();
    expect(error).toHaveBeenCalledWith(expect.any(Date), 'Toast: No Text Provided.');
  });
});
