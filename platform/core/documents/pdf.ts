import type { PdfBlock, PdfLayout } from './pdfBlocks.ts';

/** An A4 document with page numbers. The library and its fonts load with the first one. */
export async function pdfOf(title: string, blocks: PdfBlock[], layout: PdfLayout = {}): Promise<Buffer> {
  const { drawPdf } = await import('./drawPdf.ts');
  return drawPdf(title, blocks, layout);
}
