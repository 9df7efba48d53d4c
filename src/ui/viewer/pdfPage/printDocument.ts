import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** Dots an inch; a page's own units are 72 an inch. */
const RESOLUTION = 150;

/** Prints every page, not only those that are drawn on screen. */
export async function printDocument(pdf: PDFDocumentProxy): Promise<void> {
  const sheets = document.createElement('div');
  sheets.id = 'sheets';
  const pictures: string[] = [];
  try {
    for (let number = 1; number <= pdf.numPages; number += 1) {
      const page = await pdf.getPage(number);
      const viewport = page.getViewport({ scale: RESOLUTION / 72 });
      const canvas = document.createElement('canvas');
      canvas.width = viewport.width;
      canvas.height = viewport.height;
      await page.render({ canvas, viewport, intent: 'print' }).promise;
      const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
      if (!picture) throw new Error(`Page ${number} could not be drawn for the printer.`);
      const sheet = new Image();
      sheet.src = URL.createObjectURL(picture);
      pictures.push(sheet.src);
      await sheet.decode();
      sheets.append(sheet);
    }
    document.body.append(sheets);
    // Waits until the person has answered the browser's dialog.
    window.print();
  } finally {
    sheets.remove();
    pictures.forEach(URL.revokeObjectURL);
  }
}
