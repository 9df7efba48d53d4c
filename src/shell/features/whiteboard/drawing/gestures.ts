import type { Point, WhiteboardShape } from '../../../../protocol/whiteboard.ts';
import { state } from '../../../../shared/state.ts';
import * as zoom from '../../collaboration/zoom/zoomEngine.ts';
import type { Session } from '../session.ts';
import type { BoardControls } from './boardControls.ts';
import { textWidth } from './shapes.ts';
import { availableTools } from './tools.ts';

/** The position of the mouse, a finger or a pen, in pixels of the canvas. */
export interface Pointer {
  id: number;
  at: Point;
  /** How far a tap may slide. */
  slip?: number;
  isFinger?: boolean;
  /** It lies beside the picture, where it can only move the view. */
  isBeside?: boolean;
}

/** The id that the keys have in place of a pointer's. They move a cross. */
export const KEYS = -1;

export type Gestures = ReturnType<typeof createGestures>;

/** The distance by which a press of a button or key turns the wheel. */
const ZOOM_STEP = 100;

/** In ms. The view is sent to the others after these pauses, since a drag would send it with every move. */
const SYNC = { whileDragging: 50, afterShape: 200, afterWheel: 500 };

type Needs = Pick<Session, 'receivedZoom' | 'sendDrawing' | 'syncZoom'>;

/** Turns presses, moves and the wheel into shapes and into the view. */
export function createGestures(
  session: Needs,
  controls: BoardControls,
  size: zoom.Size,
  signal: AbortSignal,
) {
  const centre = { x: size.width / 2, y: size.height / 2 };
  const view = state(zoom.UNZOOMED);
  /** The shape that is being drawn. */
  const sketch = state<WhiteboardShape | undefined>(undefined);
  let stroke: { pointer: Pointer; from: Point; slip: number; isDrag: boolean } | undefined;
  /** The pointers that move the view. */
  const holding = new Map<number, Point>();
  let isSecondary = false;
  /** The wheel or a key has moved the view, and the others don't know it yet. */
  let isWheelUntold = false;
  let syncTimer: ReturnType<typeof setTimeout> | undefined;

  function sync() {
    clearTimeout(syncTimer);
    syncTimer = undefined;
    isWheelUntold = false;
    session.syncZoom(zoom.zoomSync(view.get()));
  }

  function syncIn(delay: number) {
    clearTimeout(syncTimer);
    syncTimer = setTimeout(sync, delay);
  }

  function followOthers() {
    const received = session.receivedZoom.get();
    // The board must not slide away under a pen, nor jump back under a wheel.
    if (received && !stroke && !isWheelUntold) view.set(zoom.adopt(view.get(), received, size));
  }

  function draw(from: Point, to: Point) {
    const { selectedTool, selectedColor, selectedWidth, pendingText } = controls.choices.get();
    const pen = { color: selectedColor, percentLineWidth: selectedWidth.width };
    const shown = sketch.get() ?? pendingText;
    sketch.set(availableTools[selectedTool].shapeOf({ from, to, size, pen, sketch: shown }));
  }

  function drawTo(to: Point) {
    if (!stroke) return;
    const { from, slip } = stroke;
    stroke.isDrag ||= Math.hypot(to.x - from.x, to.y - from.y) * view.get().zoomed > slip;
    if (stroke.isDrag || availableTools[controls.choices.get().selectedTool].marksTap) draw(from, to);
  }

  function endStroke() {
    const shape = sketch.get();
    stroke = undefined;
    sketch.set(undefined);
    if (shape?.formName === 'text') controls.choose({ pendingText: shape, isPlaced: true, menu: 'tool' });
    else if (shape) session.sendDrawing(shape);
    sync();
    syncIn(SYNC.afterShape);
  }

  /** Begins to zoom with two fingers. What the first of them has begun was no line. */
  function takeHold({ id, at }: Pointer) {
    stroke = undefined;
    sketch.set(undefined);
    holding.set(id, at);
  }

  function moveView(alone: (present: zoom.ZoomViewState) => zoom.ZoomViewState) {
    const [one, other] = holding.values();
    view.set(one && other ? zoom.pinch(view.get(), one, other, size) : alone(view.get()));
    if (syncTimer === undefined) syncIn(SYNC.whileDragging);
  }

  function tellAfterRest() {
    isWheelUntold = true;
    syncIn(SYNC.afterWheel);
  }

  function wheel(deltaY: number, at: Point) {
    view.set(zoom.wheel(view.get(), deltaY, at, size));
    tellAfterRest();
  }

  followOthers();
  signal.addEventListener('abort', session.receivedZoom.watch(followOthers));
  signal.addEventListener('abort', () => {
    clearTimeout(syncTimer);
    stroke = undefined;
  });

  return {
    view,
    sketch,

    press(pointer: Pointer, button: 'primary' | 'secondary') {
      const { id, at, slip = 0 } = pointer;
      if (stroke?.pointer.id === KEYS) endStroke();
      if (stroke?.pointer.isFinger && pointer.isFinger) takeHold(stroke.pointer);
      if (stroke) return;
      isSecondary = button === 'secondary';
      const isZooming = controls.choices.get().mode === 'zoom' || holding.size > 0 || pointer.isBeside;
      if (isZooming || isSecondary || zoom.isOnOverview(view.get(), at, size)) {
        holding.set(id, at);
        return moveView((present) => zoom.grab(present, at, size));
      }
      stroke = { pointer, from: zoom.pictureAt(view.get(), at, size), slip, isDrag: false };
      drawTo(stroke.from);
    },

    move(pointer: Pointer) {
      const { id, at } = pointer;
      if (stroke?.pointer.id === id) {
        stroke.pointer = pointer;
        return drawTo(zoom.pictureAt(view.get(), at, size));
      }
      const last = holding.get(id);
      if (!last || (last.x === at.x && last.y === at.y)) return;
      holding.set(id, at);
      moveView((present) => zoom.move(present, at, size));
    },

    release(id: number) {
      if (stroke?.pointer.id === id) return endStroke();
      if (!holding.delete(id)) return;
      if (isSecondary && !view.get().grab?.isDragging) controls.toggleMode();
      view.set(zoom.release(view.get()));
      sync();
    },

    wheel,
    zoomIn: (at = centre) => wheel(-ZOOM_STEP, at),
    zoomOut: (at = centre) => wheel(ZOOM_STEP, at),

    /** Moves the view by this way, when it is zoomed. */
    pan({ x, y }: Point) {
      if (view.get().zoomed === 1) return;
      const grabbed = zoom.grab(view.get(), centre, size);
      view.set(zoom.release(zoom.move(grabbed, { x: centre.x - x, y: centre.y - y }, size)));
      tellAfterRest();
    },

    /** A text that is only typed stands in the middle of what is seen, and is no wider. */
    placeFor(text: string) {
      const { startX, startY, width, height, zoom: zoomed } = zoom.viewWindow(view.get(), size);
      const largest = (95 * size.width) / Math.max(size.width, size.height) / textWidth(text);
      return {
        percentX: ((startX + width / 2) / size.width) * 100,
        percentY: ((startY + height / 2) / size.height) * 100,
        percentFontSize: Math.min(10, largest) / zoomed,
      };
    },

    isDrawing: (id: number) => stroke?.pointer.id === id,

    /** Forgets the shape that is being drawn. Returns false when there is none. */
    drop() {
      const hasBegun = stroke !== undefined;
      stroke = undefined;
      sketch.set(undefined);
      return hasBegun;
    },
  };
}
