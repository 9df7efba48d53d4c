/** Shows a stream and plays it; a browser that first wants a gesture gets it with the next touch or key. */
export function playMedia(element: HTMLMediaElement | null | undefined, stream: MediaStream): void {
  if (!element) return;
  if (element.srcObject !== stream) element.srcObject = stream;
  const play = () =>
    element.play().catch((error: DOMException) => {
      if (error.name !== 'NotAllowedError') return;
      console.warn('PLAY MEDIA FAILED', element.id, error.message);
      for (const gesture of ['pointerdown', 'keydown']) addEventListener(gesture, play, { once: true });
    });
  void play();
}
