// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { playMedia, soundAwaitsPress } from './playMedia.ts';

it.each([
  ['plays in the page around', true],
  ['asks for a press where that was not pressed either', false],
])('a refused sound %s, until a press, which may be there, allows it', async (_, isPressed) => {
  const around = new EventTarget();
  const spare = document.createElement('audio');
  vi.spyOn(spare, 'play').mockImplementation(async () => {
    if (!isPressed) throw new DOMException('', 'NotAllowedError');
  });
  vi.stubGlobal('frameElement', { ownerDocument: { defaultView: around, querySelector: () => spare } });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const activation = { isActive: false };
  vi.stubGlobal('navigator', { userActivation: activation });
  const sound = document.createElement('audio');
  const play = vi.spyOn(sound, 'play').mockImplementation(async () => {
    if (!activation.isActive) throw new DOMException('', 'NotAllowedError');
  });
  const stream = new MediaStream();
  playMedia(sound, stream);
  await expect.poll(() => [spare.srcObject, soundAwaitsPress.get()]).toEqual([stream, !isPressed]);
  around.dispatchEvent(new Event('touchend'));
  expect(play).toHaveBeenCalledOnce();
  activation.isActive = true;
  around.dispatchEvent(new Event('click'));
  await expect(play.mock.results.at(-1)?.value).resolves.toBeUndefined();
  expect([spare.srcObject, soundAwaitsPress.get()]).toEqual([null, false]);
  window.dispatchEvent(new Event('click'));
  expect(play).toHaveBeenCalledTimes(2);
});
