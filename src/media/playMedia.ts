import { followPresses } from '../shared/presses.ts';

/**
 * Shows a stream and plays it. A browser that first wants a press takes the next one, in whichever frame; then the
 * element may play by itself, also after a lost line.
 */
export function playMedia(element: HTMLMediaElement | null | undefined, stream: MediaStream): void {
  if (!element) return;
  if (element.srcObject !== stream) element.srcObject = stream;
  const play = () =>
    element.play().catch((error: DOMException) => {
      if (error.name === 'NotAllowedError') console.warn('PLAY MEDIA FAILED', element.id, error.message);
    });
  void play();
  const waiting = new AbortController();
  const press = () => {
    waiting.abort();
    void play();
  };
  for (const frame of [window, window.frameElement?.ownerDocument.defaultView])
    if (frame) followPresses(frame, press, waiting.signal);
}
