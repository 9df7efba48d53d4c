import { overviewFrame, viewWindow, type Size, type ZoomViewState } from './zoomEngine.ts';

interface Look {
  opacity?: number;
  /** In canvas pixels. */
  labelHeight?: number;
}

/**
 * Draws the overview in the corner: the picture's frame, the shown part and the factor. It works in canvas pixels,
 * unzoomed.
 */
export function drawMinimap(
  context: CanvasRenderingContext2D,
  view: ZoomViewState,
  size: Size,
  { opacity = 1, labelHeight = 25 }: Look = {},
) {
  const frame = overviewFrame(size);
  const shown = viewWindow(view, size);
  const scale = frame.width / size.width;
  const outline = [frame.x, frame.y, frame.width, frame.height] as const;
  const marker = [
    frame.x + shown.startX * scale,
    frame.y + shown.startY * scale,
    shown.width * scale,
    shown.height * scale,
  ] as const;
  const label = [`${Math.round(view.zoomed)}x`, frame.x + frame.width / 2, frame.y] as const;

  context.save();
  Object.assign(context, { globalAlpha: opacity, strokeStyle: 'white', fillStyle: 'black', lineWidth: 3.5 });
  context.strokeRect(...outline);
  Object.assign(context, { strokeStyle: 'black', lineWidth: 2.5 });
  context.strokeRect(...outline);
  Object.assign(context, { strokeStyle: 'white', lineWidth: 2 });
  context.strokeRect(...marker);
  context.fillRect(...marker);
  Object.assign(context, { font: `${labelHeight}px Arial`, textAlign: 'center', textBaseline: 'bottom' });
  context.strokeText(...label);
  context.fillText(...label);
  context.restore();
}
