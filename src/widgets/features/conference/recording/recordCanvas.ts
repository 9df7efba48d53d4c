import { keepBeat } from '../../../../media/recordings/beat.ts';
import { pictureBox } from '../stage/pictureGeometry.ts';

/** In px. Narrower pictures come only while a connection begins. */
const LEAST_WIDTH = 200;

function fixDpi(canvas: HTMLCanvasElement): void {
  const width = Math.round(canvas.clientWidth * devicePixelRatio);
  const height = Math.round(canvas.clientHeight * devicePixelRatio);
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
}

/** The stage's picture as one stream, across pauses and changes of the sender. It is painted until it is stopped. */
export function captureStage(frameRate: number): MediaStream {
  const canvas = document.querySelector<HTMLCanvasElement>('#conference-video-canvas');
  const video = document.querySelector<HTMLVideoElement>('#main-video');
  const wrapper = document.getElementById('record-canvas-wrapper');
  const context = canvas?.getContext('2d');
  if (!canvas || !context || !video || !wrapper) throw new Error('There is no stage to record.');
  let isSized = false;

  const paint = () => {
    if (!isSized && video.videoWidth > LEAST_WIDTH) {
      wrapper.style.cssText = `width: ${video.videoWidth}px; height: ${video.videoHeight}px;`;
      isSized = true;
    }
    fixDpi(canvas);
    context.imageSmoothingEnabled = false;
    const { width, height } = canvas;
    context.fillRect(0, 0, width, height);
    // The next sender's picture may have another shape, and so has that of a phone that is turned.
    const box = pictureBox({ left: 0, top: 0, width, height }, video.videoWidth / video.videoHeight);
    if (box) context.drawImage(video, box.left, box.top, box.width, box.height);
  };

  paint();
  const stream = canvas.captureStream(frameRate);
  keepBeat(frameRate, () => {
    if (stream.active) paint();
    return stream.active;
  });
  return stream;
}
