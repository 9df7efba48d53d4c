import type { PdfWindow } from './pdfPage/start.tsx';

export type PdfPage = NonNullable<PdfWindow['pdfPage']>;

/** The PDF page in a frame that has loaded; none in hosts that ship their own copy, which is of another origin. */
export function pdfPageIn(frame: HTMLIFrameElement): PdfPage | undefined {
  try {
    return (frame.contentWindow as PdfWindow).pdfPage;
  } catch {
    return undefined;
  }
}

/** Keys that a document has no use for act as if they had been pressed around its frame. */
export function passKeysOn(frame: HTMLIFrameElement): void {
  frame.contentWindow?.addEventListener('keydown', (event) => {
    const { key, target, defaultPrevented } = event;
    const isTyping = (target as Element).matches?.('input') ?? false;
    const isFree = key === 'Escape' || (!isTyping && (key === 'ArrowLeft' || key === 'ArrowRight'));
    if (!isFree || defaultPrevented) return;
    const isUnused = frame.dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
    );
    if (!isUnused) event.preventDefault();
  });
}
