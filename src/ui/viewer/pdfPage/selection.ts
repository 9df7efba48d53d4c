import type { PageViewport } from 'pdfjs-dist/legacy/build/pdf.mjs';

import type { PdfTextSelection } from '../../../protocol/viewers.ts';

/** A page as it is laid out; its viewport converts between pixels and the page's own units. */
export interface PageView {
  div: HTMLElement;
  viewport: PageViewport;
}

/** Returns the boxes of the letters only. A range also has those of the elements around them. */
function rectanglesOf(range: Range, page: HTMLElement): DOMRect[] {
  const rectangles: DOMRect[] = [];
  const texts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    if (!range.intersectsNode(text)) continue;
    const part = new Range();
    part.selectNodeContents(text);
    if (text === range.startContainer) part.setStart(text, range.startOffset);
    if (text === range.endContainer) part.setEnd(text, range.endOffset);
    rectangles.push(...part.getClientRects());
  }
  return rectangles.filter(({ width }) => width > 0);
}

/** Reads the text that is selected here, and marks what somebody else has selected. */
export function createSelections(pageAt: (index: number) => PageView | undefined) {
  let marked: { index: number; boxes: HTMLElement[] } | undefined;

  function drawMarks() {
    // A page has its drawing only while it is near the view.
    const drawing = marked && pageAt(marked.index)?.div.querySelector('.canvasWrapper');
    drawing?.append(...(marked?.boxes.filter(({ isConnected }) => !isConnected) ?? []));
  }

  function boxOf(rectangle: number[], viewport: PageViewport) {
    const [x1, y1, x2, y2] = viewport.convertToViewportRectangle(rectangle);
    const box = Object.assign(document.createElement('div'), { className: 'pdfSelection' });
    // The places are shares of the page, so that they fit at every zoom.
    Object.assign(box.style, {
      left: `${(100 * Math.min(x1, x2)) / viewport.width}%`,
      top: `${(100 * Math.min(y1, y2)) / viewport.height}%`,
      width: `${(100 * Math.abs(x2 - x1)) / viewport.width}%`,
      height: `${(100 * Math.abs(y2 - y1)) / viewport.height}%`,
    });
    return box;
  }

  return {
    drawMarks,
    /** The selected text, as far as it lies on the page on which it begins. */
    readSelection(): PdfTextSelection | null {
      const selection = getSelection();
      if (selection?.type !== 'Range') return null;
      const range = selection.getRangeAt(0);
      const sheet = range.startContainer.parentElement?.closest<HTMLElement>('.page');
      const index = Number(sheet?.dataset.pageNumber) - 1;
      const page = pageAt(index);
      const corner = sheet?.querySelector('.canvasWrapper')?.getBoundingClientRect();
      if (!page || !corner) return null;
      const point = (x: number, y: number): [number, number] => {
        const [across, up] = page.viewport.convertToPdfPoint(x - corner.left, y - corner.top);
        return [across, up];
      };
      return {
        index,
        coords: rectanglesOf(range, page.div).map(({ left, top, right, bottom }) => [
          ...point(left, top),
          ...point(right, bottom),
        ]),
      };
    },
    /** Takes the place of the former marks, and of the own selection. */
    markSelection(selection: PdfTextSelection | null) {
      for (const box of marked?.boxes ?? []) box.remove();
      marked = undefined;
      const page = selection && pageAt(selection.index);
      if (!page) return;
      getSelection()?.removeAllRanges();
      const boxes = selection.coords.map((rectangle) => boxOf(rectangle, page.viewport));
      marked = { index: selection.index, boxes };
      drawMarks();
    },
  };
}
