import { moveByArrow, type Spot } from '../../../../shared/moveByArrow.ts';
import { state } from '../../../../shared/state.ts';
import type { Size } from '../../collaboration/zoom/zoomEngine.ts';
import type { BoardControls } from './boardControls.ts';
import { KEYS, type Gestures } from './gestures.ts';

/** Each arrow key moves the cross in so many small steps, since a pencil follows it and cuts its corners. */
const MOVES = 8;

/** Draws by keys what a hand draws: the arrows move a cross, and Enter presses there. */
export function createDrawingByKeys(gestures: Gestures, controls: BoardControls, size: Size) {
  const cross = state<Spot>({ x: 0.5, y: 0.5 });
  const pointerAt = ({ x, y }: Spot) => ({ id: KEYS, at: { x: x * size.width, y: y * size.height } });

  function go(from: Spot, to: Spot) {
    const [dx, dy] = [to.x - from.x, to.y - from.y];
    cross.set(to);
    for (let move = 1; move <= MOVES; move++)
      gestures.move(pointerAt({ x: from.x + (dx * move) / MOVES, y: from.y + (dy * move) / MOVES }));
  }

  /** Presses at the cross, until the next press. A text only needs its place. */
  function strike() {
    if (gestures.isDrawing(KEYS)) return gestures.release(KEYS);
    gestures.press(pointerAt(cross.get()), 'primary');
    // The press may have hit the overview, and so have taken hold of the view.
    const isDown = controls.choices.get().selectedTool !== 'text' && gestures.isDrawing(KEYS);
    if (!isDown) gestures.release(KEYS);
  }

  return {
    cross,

    /** Handles a key. Returns false for a key that has no use here. */
    press(key: string, { isFine = false, isRepeated = false } = {}): boolean {
      const here = cross.get();
      const isZooming = controls.choices.get().mode === 'zoom';
      const next = moveByArrow(here, key, isFine);
      const { at } = pointerAt(here);
      if (next) {
        const isAtEdge = next.x === here.x && next.y === here.y;
        if (!isZooming && !isAtEdge) go(here, next);
        else if (!gestures.isDrawing(KEYS)) gestures.pan(wayOf(key, size));
      } else if (key === 'Enter' || key === ' ') {
        if (!isRepeated && !isZooming) strike();
      } else if (key === '+') gestures.zoomIn(at);
      else if (key === '-') gestures.zoomOut(at);
      else return key === 'Escape' && gestures.drop();
      return true;
    },

    /** Has to be called when the canvas loses the focus. */
    lift: () => gestures.release(KEYS),
  };
}

/** The way of one arrow key in pixels, which is the same at every place. */
function wayOf(key: string, { width, height }: Size) {
  const { x, y } = moveByArrow({ x: 0.5, y: 0.5 }, key, false)!;
  return { x: (x - 0.5) * width, y: (y - 0.5) * height };
}
