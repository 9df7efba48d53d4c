import { useEffect, useRef } from 'react';

/** The element that fills the screen. If it is a frame, one inside the frame has asked for that. */
function fillingElement({ fullscreenElement }: Document): Element | null {
  const inner = fullscreenElement instanceof HTMLIFrameElement && fullscreenElement.contentDocument;
  return (inner && fillingElement(inner)) || fullscreenElement;
}

/** What fills the screen lies above every dialog, also above a call that rings. It gives way until they have closed. */
export function useSightOfDialogs(newest: number | undefined): void {
  const hidden = useRef<Element>(null);
  useEffect(() => {
    if (newest !== undefined) {
      if (!document.fullscreenElement) return;
      hidden.current = fillingElement(document);
      document.exitFullscreen().catch(() => {});
    } else {
      // The browser refuses when no press has closed the last dialog.
      hidden.current?.requestFullscreen().catch(() => {});
      hidden.current = null;
    }
  }, [newest]);
}
