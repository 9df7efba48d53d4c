import type { MediaType } from '../protocol/conference.ts';

/** A crossed-out camera in a square of 24. */
const NO_CAMERA =
  'M21 6.5l-4 4V7c0-.55-.45-1-1-1H9.82L21 17.18V6.5zM3.27 2L2 3.27 4.73 6H4c-.55 0-1 .45-1 1v10c0 .55.45 1 1 1h12c.21 0 .39-.08.54-.18L19.73 21 21 19.73 3.27 2z';
const REPAINT_EVERY = 500;

let context: AudioContext | undefined;

function silence(): MediaStream {
  context ??= new AudioContext();
  const destination = context.createMediaStreamDestination();
  const tone = new OscillatorNode(context, { frequency: 0 });
  tone.connect(destination);
  tone.start();
  for (const track of destination.stream.getTracks()) track.enabled = false;
  return destination.stream;
}

function noCamera(): MediaStream {
  const canvas = Object.assign(document.createElement('canvas'), { width: 1920, height: 1080 });
  const picture = canvas.getContext('2d')!;
  const symbol = new Path2D(NO_CAMERA);
  const paint = () => {
    picture.resetTransform();
    picture.fillStyle = 'black';
    picture.fillRect(0, 0, canvas.width, canvas.height);
    picture.fillStyle = 'white';
    picture.setTransform(20, 0, 0, 20, canvas.width / 2 - 240, canvas.height / 2 - 240);
    // oxlint-disable-next-line unicorn/no-array-fill-with-reference-type -- a canvas, no array
    picture.fill(symbol);
  };
  paint();
  const stream = canvas.captureStream();
  // Members who join later see only frames that are painted from then on.
  const repaint = setInterval(() => {
    if (stream.active) paint();
    else clearInterval(repaint);
  }, REPAINT_EVERY);
  return stream;
}

/** What is sent while there is no microphone or camera. */
export function createPlaceholder(type: MediaType) {
  return Object.assign(type === 'audio' ? silence() : noCamera(), { isPlaceholder: true });
}
