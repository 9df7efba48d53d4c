// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';

import { takePhoto } from './capture.ts';

vi.mock(import('../../../../media/pictures.ts'), async (original) => ({
  ...(await original()),
  toJpeg: async (picture) => Object.assign(new Image(), { alt: Object(picture).name }),
}));

const bitmapOf = (name: string) => ({ name, close: () => {} });

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each<[string, () => Promise<unknown>, string]>([
  ['takes photos', async () => 'photo', 'photo'],
  ['films only', () => Promise.reject(new DOMException('', 'UnknownError')), 'frame'],
  ['never answers', () => new Promise(() => {}), 'frame'],
])('a camera that %s gives a picture of the moment', async (_, shoot, expected) => {
  vi.useFakeTimers();
  let moment = 'frame';
  class Capture {
    grabFrame = async () => bitmapOf(moment);
    getPhotoCapabilities = async () => ({});
    takePhoto = shoot;
  }
  vi.stubGlobal('ImageCapture', Capture);
  vi.stubGlobal('createImageBitmap', async (photo: string) => bitmapOf(photo));
  const picture = takePhoto({} as MediaStreamTrack);
  moment = 'later frame';
  await vi.advanceTimersByTimeAsync(5000);
  expect((await picture).alt).toBe(expected);
});
