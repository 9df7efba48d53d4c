import { canvasPoint } from '../../collaboration/zoom/canvasPoint.ts';
import type { Size } from '../../collaboration/zoom/zoomEngine.ts';
import type { Gestures } from './gestures.ts';

/** In px of the page: how far a tap may slide. A small circle by mouse is smaller than a finger's tap. */
const slipOf = ({ pointerType }: PointerEvent) => (pointerType === 'touch' ? 12 : 3);

const BUTTONS = ['primary', undefined, 'secondary'] as const;

/** Passes on what mouse, fingers and pen do on the canvas, until `signal` ends. */
export function listenToPointers(
  canvas: HTMLCanvasElement,
  gestures: Gestures,
  size: Size,
  signal: AbortSignal,
) {
  const on = <Type extends keyof HTMLElementEventMap>(
    type: Type,
    hear: (event: HTMLElementEventMap[Type]) => void,
  ) => canvas.addEventListener(type, hear, { signal, passive: false });
  const pointerOf = (event: PointerEvent) => ({
    id: event.pointerId,
    at: canvasPoint(canvas, event, size),
    slip: (slipOf(event) * size.width) / canvas.clientWidth,
    isFinger: event.pointerType === 'touch',
  });
  const release = (event: PointerEvent) => gestures.release(event.pointerId);

  on('pointerdown', (event) => {
    // The focus stays in the text field while its text is placed.
    event.preventDefault();
    const button = BUTTONS[event.button];
    if (button) gestures.press(pointerOf(event), button);
  });
  on('pointermove', (event) => {
    // A quick hand moves many times within one frame.
    const moves = event.getCoalescedEvents?.() ?? [];
    for (const move of moves.length > 0 ? moves : [event])
      gestures.move({ ...pointerOf(move), id: event.pointerId });
  });
  on('pointerleave', (event) => {
    gestures.move(pointerOf(event));
    release(event);
  });
  on('pointerup', release);
  on('pointercancel', release);
  on('wheel', (event) => {
    event.preventDefault();
    gestures.wheel(event.deltaY, canvasPoint(canvas, event, size));
  });
  on('contextmenu', (event) => event.preventDefault());
}
