import { followPresses } from '../shared/presses.ts';
import { state } from '../shared/state.ts';

/** The browser keeps back the sound of the call until a press, of which the person has to be told. */
export const soundAwaitsPress = state(false);

/**
 * Shows a stream and plays it. A browser that first wants a press takes the next one, in whichever frame; then the
 * element may play by itself, also after a lost line.
 */
export function playMedia(element: HTMLMediaElement | null | undefined, stream: MediaStream): void {
  if (!element) return;
  if (element.srcObject !== stream) element.srcObject = stream;
  // The page around a call has been pressed before: its element may play at once.
  const page = window.frameElement?.ownerDocument;
  const spare = page?.querySelector<HTMLAudioElement>('#call-sound');
  const playOutside = (sound: MediaStream | null) => {
    if (!(element instanceof HTMLAudioElement)) return;
    soundAwaitsPress.set(Boolean(sound && !spare));
    if (!spare) return;
    spare.srcObject = sound;
    if (sound)
      spare
        .play()
        .catch(({ name }: DOMException) => name === 'NotAllowedError' && soundAwaitsPress.set(true));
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
