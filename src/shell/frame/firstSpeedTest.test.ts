// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { testShell } from '../testing.tsx';
import { startFirstSpeedTest } from './firstSpeedTest.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

async function setUp(page?: string) {
  const { shell, said } = await testShell({ page });
  shell.page.deviceReady.ready = true;
  shell.socket.connected = false;
  const measure = vi
    .spyOn(shell.qosProvider, 'performFullSpeedTest')
    .mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 500, 'LTE')));
  const start = () => startFirstSpeedTest(shell, new AbortController().signal);
  const texts = () => said.mock.calls.map(([{ text }]) => text.replace(/\S*\./g, ''));
  return { shell, start, measure, texts };
}

it('measures once the line stands, and says it once however many frames asked', async () => {
  const { shell, start, measure, texts } = await setUp();
  start();
  start();
  await vi.advanceTimersByTimeAsync(5000);
  expect(measure).not.toHaveBeenCalled();

  shell.socket.connected = true;
  await vi.advanceTimersByTimeAsync(1500);
  expect(texts()).toEqual(['videoQualityConfigured verygood']);
  expect(shell.storage.states).toMatchObject({ freshStart: false, speedTestCompleted: true });

  start();
  await vi.advanceTimersByTimeAsync(1000);
  expect(measure).toHaveBeenCalledTimes(2);
});

it('takes no other message away, such as the one why a link has led to the sign-in', async () => {
  const { shell, start, texts } = await setUp();
  shell.socket.connected = true;
  start();
  shell.toast.show({ text: 'general.label.saved' });
  await vi.advanceTimersByTimeAsync(1000);
  expect(texts()).toEqual(['saved']);
  expect(shell.storage.states.speedTestCompleted).toBe(true);
});

it('says nothing in a browser that cannot call', async () => {
  const { shell, start, texts } = await setUp('BROWSER_NOT_SUPPORTED');
  shell.socket.connected = true;
  start();
  await vi.advanceTimersByTimeAsync(500);
  expect(texts()).toEqual([]);
  expect(shell.storage.states.speedTestCompleted).toBe(true);
});
