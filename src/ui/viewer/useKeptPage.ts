import { useEffect } from 'react';

import { state } from '../../shared/state.ts';
import { useBookmark } from '../hooks/useBookmark.ts';
import { useValue } from '../hooks/useValue.ts';
import type { PdfPage } from './pdfFrame.ts';
import type { PdfView } from './pdfPage/pdfPage.ts';

/** What a document shows that isn't there yet. */
const noDocument = state<PdfView>({ page: 0, pageCount: 0, scale: 0, isLaidOut: false });

/** Opens a document where somebody has left it. Returns what it shows now. */
export function useKeptPage(src: string, pdf: PdfPage | undefined): PdfView {
  const view = useValue(pdf?.view ?? noDocument);
  const { isLaidOut, page } = view;
  const { view: left, keep } = useBookmark(`FILE ${src}`, { page: 1 });
  useEffect(() => {
    if (isLaidOut && left.page > 1) pdf?.showPage(left.page);
  }, [isLaidOut, left.page, pdf]);
  useEffect(() => {
    if (isLaidOut) keep({ page });
  }, [isLaidOut, keep, page]);
  return view;
}
