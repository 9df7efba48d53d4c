import { basename } from 'node:path';

import { test, type TestOptions } from 'vitest';

import { type LocalPlatform, startPlatform } from './localPlatform.ts';

export const print = (what: string, value: number, unit: string) =>
  console.log(`${what.padEnd(60)} ${Math.round(value).toString().padStart(6)} ${unit}`);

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
