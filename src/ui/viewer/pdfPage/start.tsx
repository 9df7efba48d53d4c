/** The page that shows a PDF in a frame: `?file=` names the document, `window.pdfPage` moves through it. */
import 'pdfjs-dist/legacy/web/pdf_viewer.css';
import './pdfPage.css';
import { createRoot } from 'react-dom/client';

import { state } from '../../../shared/state.ts';
import { takeAllDigits } from '../../inputs/takeAllDigits.ts';
import { createPdfPage, type PdfPage } from './pdfPage.ts';
import { englishWords, Toolbar, type PdfWords } from './Toolbar.tsx';

export interface PdfWindow extends Window {
  pdfPage?: PdfPage & { setWords(words: Partial<PdfWords>): void };
}

const file = new URLSearchParams(location.search).get('file') ?? '';
const words = state(englishWords);
const area = document.querySelector<HTMLDivElement>('#scrollArea')!;
const pdfPage = Object.assign(createPdfPage(area, file), {
  setWords: (own: Partial<PdfWords>) => words.set({ ...englishWords, ...own }),
});
(window as PdfWindow).pdfPage = pdfPage;
takeAllDigits(document);

// The browser would print and save this page instead of the document.
const shortcuts: Record<string, () => Promise<void>> = {
  p: () => pdfPage.print(),
  s: () => pdfPage.download(),
};
const SCROLLING = ['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End'];
window.addEventListener('keydown', (event) => {
  // The browser would scroll around the tool that was pressed last.
  if (SCROLLING.includes(event.key) && !(event.target instanceof HTMLInputElement)) area.focus();
  const run = (event.ctrlKey || event.metaKey) && shortcuts[event.key];
  if (!run) return;
  event.preventDefault();
  void run();
});

createRoot(document.querySelector('#toolbar')!).render(<Toolbar pdfPage={pdfPage} words={words} />);
