// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { keepBeat } from '../../../../media/recordings/beat.ts';
import { captureStage } from './recordCanvas.ts';

// The tests hold no timer: the callback that captureStage hands over is caught here and run by
// hand.
vi.mock('../../../../media/recordings/beat.ts', () => ({ keepBeat: vi.fn() }));

// The stage is 1280 by 720. A picture of 720 by 1280 keeps its ratio of 0.5625, so at the full
// height of 720 it is 405 wide and starts at (1280 - 405) / 2 = 437.5.
test('a phone that takes the picture over is recorded upright, not spread over the width', () => {
  document.body.innerHTML =
    '<video id="main-video"></video><div id="record-canvas-wrapper"><canvas id="conference-video-canvas">';
  const [video, canvas] = [document.querySelector('video')!, document.querySelector('canvas')!];
  const drawImage = vi.fn();
  canvas.getContext = () => ({ fillRect() {}, drawImage }) as never;
  canvas.captureStream = () => ({ active: true }) as MediaStream;
  Object.defineProperties(canvas, { clientWidth: { value: 1280 }, clientHeight: { value: 720 } });
  let size = [1280, 720];
  Object.defineProperties(video, { videoWidth: { get: () => size[0] }, videoHeight: { get: () => size[1] } });

  captureStage(25);
  size = [720, 1280];
  // Runs one beat. The faked stream says it is active, so the beat paints a second frame.
  vi.mocked(keepBeat).mock.lastCall![1]();
  expect(drawImage.mock.calls).toEqual([
    [video, 0, 0, 1280, 720],
    [video, 437.5, 0, 405, 720],
  ]);
});
