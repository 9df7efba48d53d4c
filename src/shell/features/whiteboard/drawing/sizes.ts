import type { Size } from '../../collaboration/zoom/zoomEngine.ts';

const LONGER_SIDE = 1280;
/** In kilobytes. The size of the file is estimated. */
const LARGEST_FILE = 1500;

const scaled = ({ width, height }: Size, factor: number): Size => ({
  width: Math.max(1, Math.round(width * factor)),
  height: Math.max(1, Math.round(height * factor)),
});

/** The size of the board, which is the same at every member, whatever their screens. */
export const boardSize = (picture: Size) =>
  scaled(picture, LONGER_SIDE / Math.max(picture.width, picture.height));

export function savedSize(picture: Size): Size {
  const estimate = (picture.width * picture.height * 3) / 1024 / 10;
  return scaled(picture, Math.min(1, LARGEST_FILE / estimate));
}
