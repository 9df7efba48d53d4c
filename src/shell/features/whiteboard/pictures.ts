import { loadImage } from '../../../media/pictures.ts';

const EMPTY_SIDE = 1000;

export function emptyPicture(): string {
  const canvas = Object.assign(document.createElement('canvas'), { width: EMPTY_SIDE, height: EMPTY_SIDE });
  const context = canvas.getContext('2d');
  if (context) context.fillStyle = '#FFFFFF';
  context?.fillRect(0, 0, EMPTY_SIDE, EMPTY_SIDE);
  return canvas.toDataURL('image/png');
}

/** A picture of another origin can be saved only when it was asked for with CORS; without, it still shows. */
export const loadPicture = (address: string) =>
  loadImage(address, 'anonymous').catch(() => loadImage(address));
