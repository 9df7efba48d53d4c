import { useEffect, useRef } from 'react';

/** In an embedded screen it is an element of that screen which asked for it. */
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
      // The browser refuses where no press has closed the last one.
      hidden.current?.requestFullscreen().catch(() => {});
      hidden.current = null;
    }
  }, [newest]);
}
