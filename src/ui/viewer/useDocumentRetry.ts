import { useRetry } from '../notices/useRetry.ts';
import type { PdfPage } from './pdfFrame.ts';

/** A document that did not come for want of a line comes with it. */
export function useDocumentRetry(page: PdfPage | undefined): void {
  useRetry(() => {
    if (page?.view.get().failure === 'unreadable') void page.openAgain();
  });
}
