// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';

import { phoneFiles } from './phoneFiles.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a download fails when the phone never says where its folder is', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('cordova', { file: { externalRootDirectory: 'file:///storage/' } });
  vi.stubGlobal('resolveLocalFileSystemURL', () => {});
  const writing = phoneFiles().files!.write('downloads', 'plan.pdf', new Blob());
  const outcome = writing.catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await outcome).toBeInstanceOf(Error);
});
