import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { useEffect, useState } from 'react';

import { loadCode } from '../../../../../shared/loadCode.ts';
import { useKit } from '../../../../../ui/kit.ts';
import { pdfFolder } from '../../../../../ui/viewer/pdfFrame.ts';

/** A line that carries nothing for so long is lost. */
const PATIENCE = 60_000;

/** A document, for as long as it is shown. The library comes with the first one. */
export function usePdf(src: string, onFailure: () => void) {
  const { server } = useKit();
  const [pdf, setPdf] = useState<PDFDocumentProxy>();
  const [progress, setProgress] = useState(0);

  useEffect(() => {
    const life = new AbortController();
    const { signal } = life;
    let limit = setTimeout(onFailure, PATIENCE);

    async function open() {
      const { openDocument } = await loadCode(
        () => import('../../../../../ui/viewer/pdfPage/openDocument.ts'),
      );
      if (signal.aborted) return;
      let isOpen = false;
      const opened = await openDocument(src, pdfFolder(server), {
        signal,
        onProgress({ loaded, total }) {
          if (isOpen) return;
          clearTimeout(limit);
          limit = setTimeout(onFailure, PATIENCE);
          if (total) setProgress(Math.round((loaded / total) * 100));
        },
      });
      isOpen = true;
      clearTimeout(limit);
      setPdf(opened);
    }
    open().catch(() => signal.aborted || onFailure());

    return () => {
      clearTimeout(limit);
      life.abort();
    };
  }, [src, server, onFailure]);

  return { pdf, progress };
}

/** Keeps a canvas within what phones allow. */
const MOST_PIXELS = 16_000_000;

/**
 * Draws a page aside, so that the one before stays until it is whole. Its size in the page is the canvas's style.
 * `zoomOf` gets the page's own width.
 */
export async function drawPage(
  pdf: PDFDocumentProxy,
  number: number,
  zoomOf: (width: number) => number,
  signal: AbortSignal,
) {
  const page = await pdf.getPage(number);
  signal.throwIfAborted();
  const percent = zoomOf(page.getViewport({ scale: 1 }).width);
  const zoom = percent / 100;
  const { width, height } = page.getViewport({ scale: zoom });
  const sharpness = Math.min(window.devicePixelRatio, Math.sqrt(MOST_PIXELS / (width * height)));
  const viewport = page.getViewport({ scale: zoom * sharpness });
  const canvas = Object.assign(document.createElement('canvas'), {
    width: viewport.width,
    height: viewport.height,
  });
  Object.assign(canvas.style, { width: `${width}px`, height: `${height}px` });

  const WITHOUT_ANNOTATIONS = 0;
  const drawing = page.render({ canvas, viewport, annotationMode: WITHOUT_ANNOTATIONS });
  signal.addEventListener('abort', () => drawing.cancel());
  await drawing.promise;
  signal.throwIfAborted();
  return { canvas, height, percent };
}
