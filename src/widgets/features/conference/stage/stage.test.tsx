// @vitest-environment happy-dom
import { act } from '@testing-library/react';
import { expect, it, vi } from 'vitest';

import { showPart } from '../controls/testing.tsx';
import { ConferenceStage } from './ConferenceStage.tsx';
import { createStageZoom } from './ZoomButtons.tsx';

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

it('a zoomed picture is whole again when the phone is turned', async () => {
  const { widgets } = await showPart(<ConferenceStage />);
  const zoom = widgets.service(createStageZoom).get()!;
  act(() => void zoom.setTransform(-180, -370, 2, 0));
  act(() => void dispatchEvent(new Event('orientationchange')));
  expect(zoom.state).toMatchObject({ scale: 1, positionX: 0, positionY: 0 });
});
