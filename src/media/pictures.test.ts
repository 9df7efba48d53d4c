import { afterEach, expect, test, vi } from 'vitest';

import { sizeOfPicture } from './pictures.ts';

afterEach(() => void vi.useRealTimers());

test.each([
  ['is back soon', 100, 640],
  ['stays away', 10_000, 0],
])('a picture that %s', async (_, returns, width) => {
  vi.useFakeTimers();
  const video = { videoWidth: 0, videoHeight: 0 } as HTMLVideoElement;
  setTimeout(() => Object.assign(video, { videoWidth: 640, videoHeight: 480 }), returns);
  const size = sizeOfPicture(video);
  await vi.advanceTimersByTimeAsync(5000);
  expect((await size).width).toBe(width);
});
