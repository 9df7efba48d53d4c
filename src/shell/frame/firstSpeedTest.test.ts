import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { events } from '../../shared/events.ts';
import { startFirstSpeedTest } from './firstSpeedTest.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function setUp(page = 'DASHBOARD') {
  const bus = events();
  const said = vi.fn<(toast: { text: string }) => void>();
  const measure = vi.fn<() => Promise<string>>(
    () => new Promise((resolve) => setTimeout(resolve, 500, 'LTE')),
  );
  const shell = {
    app: { onEvent: bus.on, removeEvent() {} },
    dialogs: { isOpen: () => false },
    page: { deviceReady: { ready: true } },
    qosProvider: { performFullSpeedTest: measure },
    router: { current: { get: () => ({ name: page }) } },
    socket: { connected: false },
    storage: { states: { freshStart: true, speedTestCompleted: false } },
    texts: { t: (key: string) => key.split('.').at(-1) },
    toast: { show: said },
  };
  const start = () =>
    startFirstSpeedTest(
      shell as unknown as Parameters<typeof startFirstSpeedTest>[0],
      new AbortController().signal,
    );
  return { shell, start, measure, texts: () => said.mock.calls.map(([{ text }]) => text) };
}

it('measures once the line stands, and says it once however many frames asked', async () => {
  const { shell, start, measure, texts } = setUp();
  start();
  start();
  await vi.advanceTimersByTimeAsync(5000);
  expect(measure).not.toHaveBeenCalled();

  shell.socket.connected = true;
  await vi.advanceTimersByTimeAsync(1500);
  expect(texts()).toEqual(['videoQualityConfigured verygood']);
  expect(shell.storage.states).toEqual({ freshStart: false, speedTestCompleted: true });

  start();
  await vi.advanceTimersByTimeAsync(1000);
  expect(measure).toHaveBeenCalledTimes(2);
});

it('says nothing in a browser that cannot call', async () => {
  const { shell, start, texts } = setUp('BROWSER_NOT_SUPPORTED');
  shell.socket.connected = true;
  start();
  await vi.advanceTimersByTimeAsync(500);
  expect(texts()).toEqual([]);
  expect(shell.storage.states.speedTestCompleted).toBe(true);
});
