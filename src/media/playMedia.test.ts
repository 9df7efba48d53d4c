// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { playMedia } from './playMedia.ts';

it('a sound that the browser refuses begins with the next press, which may be in the page around', async () => {
  const around = new EventTarget();
  vi.stubGlobal('frameElement', { ownerDocument: { defaultView: around } });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const activation = { isActive: false };
  vi.stubGlobal('navigator', { userActivation: activation });
  const sound = document.createElement('audio');
  const play = vi.spyOn(sound, 'play').mockImplementation(async () => {
    if (!activation.isActive) throw new DOMException('', 'NotAllowedError');
  });
  playMedia(sound, new MediaStream());
  around.dispatchEvent(new Event('touchend'));
  expect(play).toHaveBeenCalledOnce();
  activation.isActive = true;
  around.dispatchEvent(new Event('click'));
  await expect(play.mock.results.at(-1)?.value).resolves.toBeUndefined();
  window.dispatchEvent(new Event('click'));
  expect(play).toHaveBeenCalledTimes(2);
});
