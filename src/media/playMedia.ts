import { followPresses } from '../shared/presses.ts';

/**
 * Shows a stream and plays it. A browser that first wants a press takes the next one, in whichever frame; then the
 * element may play by itself, also after a lost line.
 */
export function playMedia(element: HTMLMediaElement | null | undefined, stream: MediaStream): void {
  if (!element) return;
  if (element.srcObject !== stream) element.srcObject = stream;
  // The page around a call has been pressed before: its element may play at once.
  const page = window.frameElement?.ownerDocument;
  const spare =
    element instanceof HTMLAudioElement ? page?.querySelector<HTMLAudioElement>('#call-sound') : null;
  const playOutside = (sound: MediaStream | null) => {
    if (!spare) return;
    spare.srcObject = sound;
    if (sound) spare.play().catch(() => {});
  };
  playOutside(null);
  const play = () =>
    element.play().catch((error: DOMException) => {
      if (error.name !== 'NotAllowedError') return;
      console.warn('PLAY MEDIA FAILED', element.id, error.message);
      playOutside(stream);
      addEventListener('pagehide', () => playOutside(null), { once: true });
    });
  void play();
  const waiting = new AbortController();
  const press = () => {
    waiting.abort();
    playOutside(null);
    void play();
  };
  for (const frame of [window, window.frameElement?.ownerDocument.defaultView])
    if (frame) followPresses(frame, press, waiting.signal);
}
