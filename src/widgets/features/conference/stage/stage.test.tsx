// @vitest-environment happy-dom
import { act } from '@testing-library/react';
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

it('a zoomed picture is whole again when the phone is turned', async () => {
  await showPart(<ConferenceStage />);
  const area = document.querySelector('.conference-zoom-area')!;
  const transform = () => document.querySelector<HTMLElement>('.conference-zoom-content')!.style.transform;
  const whole = transform();
  const wheel = new MouseEvent('wheel', { clientX: 10, clientY: 10, bubbles: true, cancelable: true });
  act(() => void area.dispatchEvent(Object.assign(wheel, { deltaY: -100 })));
  expect(transform()).not.toBe(whole);
  act(() => void dispatchEvent(new Event('orientationchange')));
  expect(transform()).toBe(whole);
});
