import type { Point, WhiteboardShape } from '../../../../protocol/whiteboard.ts';
import { state } from '../../../../shared/state.ts';
import * as zoom from '../../collaboration/zoom/zoomEngine.ts';
import type { Session } from '../session.ts';
import type { Desk } from './desk.ts';
import { availableTools } from './tools.ts';

/** The mouse, a finger or a pen, in pixels of the canvas. */
export interface Pointer {
  id: number;
  at: Point;
}

export type Gestures = ReturnType<typeof createGestures>;

/** In ms. A drag would tell of its view with every move. */
const SYNC = { whileDragging: 50, afterShape: 200, afterWheel: 500 };

type Needs = Pick<Session, 'receivedZoom' | 'sendDrawing' | 'syncZoom'>;

/** Turns presses, moves and the wheel into shapes and into the view. */
export function createGestures(session: Needs, desk: Desk, size: zoom.Size, signal: AbortSignal) {
  const view = state(zoom.UNZOOMED);
  /** The shape under the hand. */
  const sketch = state<WhiteboardShape | undefined>(undefined);
  let stroke: { id: number; from: Point } | undefined;
  /** The pointers that move the view. */
  const holding = new Map<number, Point>();
  let isSecondary = false;
  /** The wheel has turned, and the others don't know it yet. */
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
    const { selectedTool, selectedColor, selectedWidth, pendingText } = desk.choices.get();
    const tool = availableTools[selectedTool];
    if (!tool.marksTap && !sketch.get() && from.x === to.x && from.y === to.y) return;
    const pen = { color: selectedColor, percentLineWidth: selectedWidth.width };
    sketch.set(tool.shapeOf({ from, to, size, pen, sketch: sketch.get() ?? pendingText }));
  }

  function endStroke() {
    const shape = sketch.get();
    stroke = undefined;
    sketch.set(undefined);
    if (shape?.formName === 'text') desk.choose({ pendingText: shape, menu: 'tool' });
    else if (shape) session.sendDrawing(shape);
    sync();
    syncIn(SYNC.afterShape);
  }

  function moveView(alone: (present: zoom.ZoomViewState) => zoom.ZoomViewState) {
    const [one, other] = holding.values();
    view.set(one && other ? zoom.pinch(view.get(), one, other, size) : alone(view.get()));
    if (syncTimer === undefined) syncIn(SYNC.whileDragging);
  }

  followOthers();
  signal.addEventListener('abort', session.receivedZoom.watch(followOthers));
  signal.addEventListener('abort', () => clearTimeout(syncTimer));

  return {
    view,
    sketch,

    press({ id, at }: Pointer, button: 'primary' | 'secondary') {
      if (stroke) return;
      isSecondary = button === 'secondary';
      const isZooming = desk.choices.get().mode === 'zoom' || holding.size > 0;
      if (isZooming || isSecondary || zoom.isOnOverview(view.get(), at, size)) {
        holding.set(id, at);
        return moveView((present) => zoom.grab(present, at, size));
      }
      stroke = { id, from: zoom.pictureAt(view.get(), at, size) };
      draw(stroke.from, stroke.from);
    },

    move({ id, at }: Pointer) {
      if (stroke?.id === id) return draw(stroke.from, zoom.pictureAt(view.get(), at, size));
      const last = holding.get(id);
      if (!last || (last.x === at.x && last.y === at.y)) return;
      holding.set(id, at);
      moveView((present) => zoom.move(present, at, size));
    },

    release(id: number) {
      if (stroke?.id === id) return endStroke();
      if (!holding.delete(id)) return;
      if (isSecondary && !view.get().grab?.isDragging) desk.toggleMode();
      view.set(zoom.release(view.get()));
      sync();
    },

    wheel(deltaY: number, at: Point) {
      view.set(zoom.wheel(view.get(), deltaY, at, size));
      isWheelUntold = true;
      syncIn(SYNC.afterWheel);
    },
  };
}
