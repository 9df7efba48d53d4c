import { canvasPoint } from '../../collaboration/zoom/canvasPoint.ts';
import type { Size } from '../../collaboration/zoom/zoomEngine.ts';
import type { Gestures } from './gestures.ts';

/** In px of the page: how far a tap may slide. A small circle by mouse is smaller than a finger's tap. */
const slipOf = ({ pointerType }: PointerEvent) => (pointerType === 'touch' ? 12 : 3);

/** In ms: so soon the second finger of a pinch follows. One that lay beside the picture before holds the phone. */
const PINCH_START = 300;

const BUTTONS = ['primary', undefined, 'secondary'] as const;

/** Passes on what mouse, fingers and pen do on the canvas, until `signal` ends. */
export function listenToPointers(
  canvas: HTMLCanvasElement,
  gestures: Gestures,
  size: Size,
  signal: AbortSignal,
) {
  // On a phone the picture is small, and one finger of a pinch often lies beside it.
  const around = canvas.closest<HTMLElement>('.whiteboard-dialog-content') ?? canvas;
  const on = <Type extends keyof HTMLElementEventMap>(
    type: Type,
    hear: (event: HTMLElementEventMap[Type]) => void,
    area = canvas as HTMLElement,
  ) => area.addEventListener(type, hear, { signal, passive: false });
  const pointerOf = (event: PointerEvent) => ({
    id: event.pointerId,
    at: canvasPoint(canvas, event, size),
    slip: (slipOf(event) * size.width) / canvas.clientWidth,
    isFinger: event.pointerType === 'touch',
  });
  let touched: PointerEvent | undefined;
  const release = ({ pointerId }: PointerEvent) => {
    if (touched?.pointerId === pointerId) touched = undefined;
    gestures.release(pointerId);
  };

  const press = (event: PointerEvent) => {
    const isTouch = event.pointerType === 'touch';
    const isBeside = event.target !== canvas;
    if (isBeside && !isTouch) return;
    // The focus stays in the text field while its text is placed.
    event.preventDefault();
    const other = touched && event.timeStamp - touched.timeStamp < PINCH_START ? touched : undefined;
    if (isTouch) touched = event;
    if (isBeside && !other) return;
    // A line around something at the picture's edge goes on outside, and comes back.
    canvas.setPointerCapture(event.pointerId);
    if (other && other.target !== canvas) gestures.press({ ...pointerOf(other), isBeside: true }, 'primary');
    const button = BUTTONS[event.button];
    if (button) gestures.press({ ...pointerOf(event), isBeside }, button);
  };
  on('pointerdown', press, around);
  const move = (event: PointerEvent) => {
    // A quick hand moves many times within one frame.
    const moves = event.getCoalescedEvents?.() ?? [];
    for (const one of moves.length > 0 ? moves : [event])
      gestures.move({ ...pointerOf(one), id: event.pointerId });
  };
  on('pointermove', move, around);
  on('pointerup', release, around);
  on('pointercancel', release, around);
  on('wheel', (event) => {
    event.preventDefault();
    gestures.wheel(event.deltaY, canvasPoint(canvas, event, size));
  });
  on('contextmenu', (event) => event.preventDefault());
}
