// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { showPart } from '../controls/testing.tsx';
import { ConferenceStage } from './ConferenceStage.tsx';

it('the call sounds again when one comes back to a page that the browser had paused', async () => {
  await showPart(<ConferenceStage />);
  const sound = document.querySelector('audio')!;
  const play = vi.spyOn(sound, 'play').mockResolvedValue();
  const comeBack = () => document.dispatchEvent(new Event('visibilitychange'));
  comeBack();
  expect(play).not.toHaveBeenCalled();
  sound.srcObject = new MediaStream();
  comeBack();
  expect(play).toHaveBeenCalledOnce();
});
