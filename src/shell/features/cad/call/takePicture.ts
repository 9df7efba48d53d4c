import {
  clearBackground,
  cropBox,
  framing,
  PLAIN_BACKGROUND,
  USUAL_BACKGROUND,
  type PictureKind,
} from '../state/cutOut.ts';
import type { Size } from '../state/peers.ts';
import type { LoadedScene } from '../state/viewer.ts';

function sheet({ width, height }: Size) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('There is no canvas to draw the picture on.');
  return context;
}

/** The model as it stands, cut out of its background: a PNG picture as a data address. */
export function takePicture(scene: Pick<LoadedScene, 'photograph' | 'size'>, kind: PictureKind) {
  const work = sheet(scene.size());
  const { width, height } = work.canvas;
  function pixelsOn(background: number) {
    work.drawImage(scene.photograph(background), 0, 0, width, height);
    return work.getImageData(0, 0, width, height);
  }

  const plain = pixelsOn(PLAIN_BACKGROUND);
  const usual = pixelsOn(USUAL_BACKGROUND);
  clearBackground(usual, plain);
  work.putImageData(usual, 0, 0);

  const { output, from, to } = framing(cropBox(usual), kind);
  const picture = sheet(output);
  picture.drawImage(work.canvas, ...from, ...to);
  return picture.canvas.toDataURL('image/png');
}
