import type { Point } from '../../../../protocol/whiteboard.ts';
import type { Size } from './zoomEngine.ts';

/** Where a pointer is on a canvas that counts `size` pixels, however large it shows. */
export function canvasPoint(
  canvas: Element,
  event: Pick<MouseEvent, 'clientX' | 'clientY'>,
  size: Size,
): Point {
  const { left, top, width, height } = canvas.getBoundingClientRect();
  return {
    x: ((event.clientX - left) * size.width) / width,
    y: ((event.clientY - top) * size.height) / height,
  };
}
