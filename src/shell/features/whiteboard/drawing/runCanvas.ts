import type { Session } from '../session.ts';
import type { BoardControls } from './boardControls.ts';
import type { Gestures } from './gestures.ts';
import { createPainter } from './painter.ts';
import { listenToPointers } from './pointerInput.ts';
import { boardSize } from './sizes.ts';

const RESIZE_REST = 100;

interface Parts {
  session: Session;
  isSpectator: boolean;
  controls: BoardControls;
  gestures: Gestures;
  picture: HTMLImageElement;
}

/** Keeps the canvas in step with the board, one painting a frame at most, and lets all but spectators draw on it. */
export function runCanvas(canvas: HTMLCanvasElement, parts: Parts, signal: AbortSignal) {
  const { session, isSpectator, controls, gestures, picture } = parts;
  const size = boardSize(picture);
  const painter = createPainter(canvas, picture, size);
  let frame = 0;
  let resizing: ReturnType<typeof setTimeout> | undefined;

  function paint() {
    frame = 0;
    const { mode, pendingText } = controls.choices.get();
    const view = gestures.view.get();
    painter.paint({ shapes: session.board.get().shapes, view, sketch: gestures.sketch.get(), pendingText });
    const resting = mode === 'zoom' ? 'grab' : 'default';
    canvas.style.cursor = view.grab ? 'grabbing' : resting;
  }

  function fit() {
    painter.fit();
    paint();
  }

  for (const part of [session.board, controls.choices, gestures.view, gestures.sketch]) {
    const stop = part.watch(() => (frame ||= requestAnimationFrame(paint)));
    signal.addEventListener('abort', stop);
  }
  const observer = new ResizeObserver(() => {
    clearTimeout(resizing);
    resizing = setTimeout(fit, RESIZE_REST);
  });
  signal.addEventListener('abort', () => {
    observer.disconnect();
    clearTimeout(resizing);
    cancelAnimationFrame(frame);
  });

  observer.observe(canvas);
  fit();
  if (!isSpectator) listenToPointers(canvas, gestures, size, signal);
}
