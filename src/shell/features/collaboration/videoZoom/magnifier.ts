import type { PointerData } from '../../../../protocol/pointer.ts';
import type { Point } from '../../../../protocol/whiteboard.ts';
import { drawRing, type Ring } from '../pointer/rules.ts';
import { canvasPoint } from '../zoom/canvasPoint.ts';
import { drawMinimap } from '../zoom/minimap.ts';
import {
  grab,
  move,
  overviewFrame,
  pictureAt,
  pinch,
  release,
  UNZOOMED,
  viewWindow,
  wheel,
} from '../zoom/zoomEngine.ts';
import { fade, isPointing } from './rules.ts';

const RING_GROWTH = 1.2;
const LARGEST_RING = 50;
const DOT_FACTOR = 0.08;

/**
 * Zooms and pans the frames that are drawn on a canvas. `onPoint` gets the spots at which somebody points, as shares.
 */
export function createMagnifier(
  canvas: HTMLCanvasElement,
  onPoint: (spot: Point) => void,
  signal: AbortSignal,
) {
  const context = canvas.getContext('2d');
  const fingers = new Map<number, Point>();
  let view = UNZOOMED;
  let rings: Ring[] = [];
  let opacity = 0;

  function follow(event: PointerEvent) {
    const at = canvasPoint(canvas, event, canvas);
    fingers.set(event.pointerId, at);
    const [one, other] = fingers.values();
    if (one && other) view = pinch(view, one, other, canvas);
    else view = event.type === 'pointerdown' ? grab(view, at, canvas) : move(view, at, canvas);
  }

  function end(event: PointerEvent) {
    if (!fingers.delete(event.pointerId)) return;
    const at = canvasPoint(canvas, event, canvas);
    const press = event.type === 'pointerup' ? view.grab : undefined;
    if (press && isPointing(press.from, at, { zoom: view.zoomed, isTouch: event.pointerType === 'touch' })) {
      const { x, y } = pictureAt(view, at, canvas);
      onPoint({ x: x / canvas.width, y: y / canvas.height });
    }
    view = release(view);
  }

  function turnWheel(event: WheelEvent) {
    event.preventDefault();
    view = wheel(view, event.deltaY, canvasPoint(canvas, event, canvas), canvas);
  }

  canvas.addEventListener('pointerdown', follow, { signal });
  canvas.addEventListener('pointermove', (event) => fingers.has(event.pointerId) && follow(event), {
    signal,
  });
  for (const event of ['pointerup', 'pointerleave', 'pointercancel'] as const) {
    canvas.addEventListener(event, end, { signal });
  }
  canvas.addEventListener('wheel', turnWheel, { signal, passive: false });
  canvas.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });

  function drawDot(pen: CanvasRenderingContext2D, { x, y, radius }: Ring) {
    const frame = overviewFrame(canvas);
    const dot = {
      x: frame.x + (x / canvas.width) * frame.width,
      y: frame.y + (y / canvas.height) * frame.height,
      radius: Math.abs(LARGEST_RING - radius) * DOT_FACTOR,
    };
    drawRing(pen, dot, Infinity);
  }

  return {
    draw(video: HTMLVideoElement) {
      if (!context) return;
      const { zoom, translateX, translateY } = viewWindow(view, canvas);
      context.imageSmoothingQuality = 'low';
      context.setTransform(zoom, 0, 0, zoom, translateX, translateY);
      context.drawImage(video, 0, 0, canvas.width, canvas.height);
      // Overview and rings keep their size at every zoom.
      context.resetTransform();
      opacity = fade(opacity, zoom);
      if (opacity > 0) drawMinimap(context, view, canvas, { opacity, labelHeight: canvas.height / 20 });
      rings = rings.filter(({ radius }) => radius < LARGEST_RING);
      for (const ring of rings) {
        ring.radius += RING_GROWTH;
        drawRing(
          context,
          { ...ring, x: ring.x * zoom + translateX, y: ring.y * zoom + translateY },
          LARGEST_RING,
        );
        if (zoom > 1) drawDot(context, ring);
      }
    },
    addRing({ percentX, percentY, color }: PointerData) {
      if (!canvas.width || !canvas.height) return;
      rings.push({ x: percentX * canvas.width, y: percentY * canvas.height, radius: 0, color });
    },
    reset() {
      view = UNZOOMED;
      fingers.clear();
    },
  };
}
