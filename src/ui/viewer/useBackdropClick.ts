import { useRef, type MouseEvent } from 'react';

/** These elements only hold what is shown; the backdrop is seen through them. */
const SEE_THROUGH = '.media-viewer, .pdf-viewer, .video-viewer, .image-viewer-area, .image-viewer-content';

/** In px. A pointer that travels further has dragged something. */
const TREMBLE = 8;

/** Calls `onBackdrop` when somebody clicks beside what a viewer shows. Its root element takes the result as props. */
export function useBackdropClick(onBackdrop: () => void) {
  const start = useRef<{ x: number; y: number }>(undefined);
  return {
    onPointerDown({ target, clientX: x, clientY: y }: MouseEvent) {
      start.current = target instanceof Element && target.matches(SEE_THROUGH) ? { x, y } : undefined;
    },
    onClick({ clientX, clientY }: MouseEvent) {
      const from = start.current;
      start.current = undefined;
      if (from && Math.hypot(clientX - from.x, clientY - from.y) <= TREMBLE) onBackdrop();
    },
  };
}
