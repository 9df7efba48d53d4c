import { basename } from 'node:path';

import type { Locator } from 'playwright-core';
import { test, type TestOptions } from 'vitest';

import { type LocalPlatform, startPlatform } from './localPlatform.ts';
import type { Person } from './person.ts';

export const print = (what: string, value: number, unit: string) =>
  console.log(`${what.padEnd(60)} ${Math.round(value).toString().padStart(6)} ${unit}`);

/** In bytes, after the garbage was collected. */
export async function heapOf({ page }: Person) {
  const tools = await page.context().newCDPSession(page);
  await tools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await tools.send('Runtime.getHeapUsage');
  await tools.detach();
  return usedSize;
}

/** A benchmark prints, it judges nothing. It is called as its file is: `npm run bench -- -t call`. */
export function benchmark(
  file: string,
  measure: (platform: LocalPlatform) => Promise<void>,
  options: TestOptions = {},
) {
  test(basename(file, '.ts'), options, async ({ onTestFinished }) => {
    const platform = await startPlatform();
    onTestFinished(() => platform.close());
    await measure(platform);
  });
}

/** The slowest of a few keys, from the press to the next picture. */
export async function slowestKey(field: Locator) {
  const slowest = await field.evaluateHandle((input) => {
    const measured = { time: 0 };
    input.addEventListener('keydown', ({ timeStamp }) => {
      requestAnimationFrame(() =>
        setTimeout(() => (measured.time = Math.max(measured.time, performance.now() - timeStamp))),
      );
    });
    return measured;
  });
  for (const key of ['1', '2', 'Backspace', 'Backspace', '3']) await field.press(key, { delay: 200 });
  return slowest.evaluate(({ time }) => time);
}
