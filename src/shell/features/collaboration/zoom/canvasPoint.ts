import type { Point } from '../../../../protocol/whiteboard.ts';
import type { Size } from './zoomEngine.ts';

/** The place of a pointer on a canvas that is `size` pixels large, whatever size it shows at. */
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
