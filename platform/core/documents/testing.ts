/*
 * Reads a PDF back with pdf.js, so that tests can compare its text page by page.
 */
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** The text of each page, as a reader finds it. */
export async function pagesOfPdf(content: Uint8Array | ArrayBuffer): Promise<string[]> {
  // Hands over a copy, since pdf.js may take the array's memory for its own worker.
  const pdf = await getDocument({ data: Uint8Array.from(new Uint8Array(content)), verbosity: 0 }).promise;
  const pages: string[] = [];
  for (let number = 1; number <= pdf.numPages; number++) {
    const { items } = await (await pdf.getPage(number)).getTextContent();
    pages.push(items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join(''));
  }
  await pdf.destroy();
  return pages;
}
