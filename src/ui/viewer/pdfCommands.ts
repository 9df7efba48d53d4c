import type { PdfPage } from './pdfFrame.ts';

export const SPOKEN = ['nextPage', 'previousPage', 'goToPage', 'zoomIn', 'zoomOut', 'resetZoom'] as const;

export const SCROLLING = ['scrollUp', 'scrollDown', 'scrollLeft', 'scrollRight'] as const;
export type ScrollCommands = Record<(typeof SCROLLING)[number], () => void>;

/** In the page's own units. */
const STEP_UP = 100;
const STEP_ASIDE = 50;

/** Every operation does nothing until the document is there. */
export function commandsOf(pdf: PdfPage | undefined) {
  const turn = (pages: number) => () => pdf?.showPage(pdf.view.get().page + pages);
  const scroll = (right: number, up: number) => () => {
    const place = pdf?.getLocation();
    if (place) pdf?.scrollTo({ ...place, left: place.left + right, top: place.top + up });
  };
  return {
    nextPage: turn(1),
    previousPage: turn(-1),
    goToPage: (spoken: string) => pdf?.showPage(Number.parseInt(spoken, 10)),
    zoomIn: () => pdf?.zoomIn(),
    zoomOut: () => pdf?.zoomOut(),
    resetZoom: () => pdf?.zoomReset(),
    scrollUp: scroll(0, STEP_UP),
    scrollDown: scroll(0, -STEP_UP),
    scrollLeft: scroll(-STEP_ASIDE, 0),
    scrollRight: scroll(STEP_ASIDE, 0),
  };
}

export type PdfCommands = ReturnType<typeof commandsOf>;
