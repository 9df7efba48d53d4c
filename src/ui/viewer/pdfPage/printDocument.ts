import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** Dots an inch; a page's own units are 72 an inch. */
const RESOLUTION = 150;

/** Prints every page, not only those that are drawn on screen. */
export async function printDocument(pdf: PDFDocumentProxy): Promise<void> {
  const sheets = document.createElement('div');
  sheets.id = 'sheets';
  // One for all pages: phones give a page little room for canvases.
  const canvas = document.createElement('canvas');
  for (let number = 1; number <= pdf.numPages; number += 1) {
    const page = await pdf.getPage(number);
    const viewport = page.getViewport({ scale: RESOLUTION / 72 });
    canvas.width = viewport.width;
    canvas.height = viewport.height;
    await page.render({ canvas, viewport, intent: 'print' }).promise;
    const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
    if (!picture) throw new Error(`Page ${number} could not be drawn for the printer.`);
    const sheet = new Image();
    sheet.src = URL.createObjectURL(picture);
    await sheet.decode().finally(() => URL.revokeObjectURL(sheet.src));
    sheets.append(sheet);
  }
  // They stay: phones and tablets draw them only after `print()` has returned, and again for another printer.
  document.querySelector('#sheets')?.remove();
  document.body.append(sheets);
  window.print();
}
