/*
 * Draws blocks from top to bottom onto A4 pages and returns the finished PDF as one buffer. The
 * helpers inside `drawPdf` share the document and `y`, the height at which the next thing is
 * drawn: each draws there and moves `y` down, and `makeRoom` starts a new page when the space runs
 * out. Texts, headings, labels and tables all go through `row`, which has `typeset` break them
 * into lines. The page numbers come last, when the number of pages is known.
 */
import { buffer } from 'node:stream/consumers';
import { setImmediate as nextTurn } from 'node:timers/promises';

import Pdf from 'pdfkit';

import { FONTS, type FontName } from './fonts.ts';
import type { PdfBlock, PdfLayout, PdfTable } from './pdfBlocks.ts';
import { typeset, type Run } from './typeset.ts';

interface Style {
  font: FontName;
  size: number;
}

/**
 * `width` includes the padding at both sides, so the text gets 8 points less.
 */
interface Cell extends Style {
  text: string;
  width: number;
}

const MARGIN = 50;
const PADDING = 4;
const LEADING = 1.4;
const PICTURE_HEIGHT = 170;
const TEXT: Style = { font: 'regular', size: 10 };
const LABEL: Style = { font: 'bold', size: 10 };

export async function drawPdf(title: string, blocks: PdfBlock[], layout: PdfLayout): Promise<Buffer> {
  // `bufferPages` keeps finished pages open, so that the numbers can still be drawn on them at the
  // end.
  const pdf = new Pdf({ size: 'A4', margin: 0, bufferPages: true, info: { Title: title } });
  for (const [name, { content }] of Object.entries(FONTS)) pdf.registerFont(name, content);
  const pageWidth = pdf.page.width - 2 * MARGIN;
  // A4 is 841.89 points high: content ends at 781.89, and the page number stands below it at
  // 801.89.
  const bottom = pdf.page.height - MARGIN - 10;
  let y = MARGIN;

  // Measuring changes the document's current font, so `row` sets the font again before it draws
  // each run.
  const measureAt = (size: number) => (run: Run) => pdf.font(run.font, size).widthOfString(run.text);

  function newPage() {
    pdf.addPage();
    y = MARGIN;
  }

  function makeRoom(height: number, onNewPage?: () => void) {
    // At the top of a page nothing moves, however tall the content: another page would have no
    // more room.
    if (y + height <= bottom || y === MARGIN) return;
    newPage();
    onNewPage?.();
  }

  /** Cells side by side. They stay on one page where that is possible, else they go on line by line. */
  function row(asRead: Cell[], onNewPage?: () => void) {
    const cells = layout.isRightToLeft ? asRead.toReversed() : asRead;
    const columns = cells.map(({ text, width, font, size }) =>
      typeset(text, { ...layout, width: width - 2 * PADDING, font, measure: measureAt(size) }),
    );
    const count = Math.max(...columns.map(({ length }) => length));
    const height = LEADING * Math.max(...cells.map(({ size }) => size));
    // A third of `bottom` is about 260 points. At size 10 a line takes 14, so a row of 18 lines
    // (252) moves as a whole, while one of 19 (266) starts here and breaks where the page ends.
    if (count * height < bottom / 3) makeRoom(count * height, onNewPage);
    for (let place = 0; place < count; place++) {
      makeRoom(height, onNewPage);
      let left = MARGIN;
      for (const [column, { width, size }] of cells.entries()) {
        // A column with fewer lines than the longest one stays blank here.
        const { runs = [], isRightToLeft = false } = columns[column]![place] ?? {};
        const widths = runs.map(measureAt(size));
        const isAtTheRight = isRightToLeft || layout.isRightToLeft;
        let x = isAtTheRight ? left + width - PADDING - widths.reduce((a, b) => a + b, 0) : left + PADDING;
        for (const [index, { text, font }] of runs.entries()) {
          // `y + size` is the baseline, so runs in different fonts stand on one line.
          pdf.font(font, size).text(text, x, y + size, { lineBreak: false, baseline: 'alphabetic' });
          x += widths[index]!;
        }
        left += width;
      }
      y += height;
    }
  }

  function rule(color: string) {
    pdf.moveTo(MARGIN, y + PADDING / 2).lineTo(MARGIN + pageWidth, y + PADDING / 2);
    pdf.lineWidth(0.5).stroke(color);
    y += 1.5 * PADDING;
  }

  // Size 18 asks for 108 points. A subheading of 13 before pictures asks for 78 + 170 = 248, so
  // that the first pair fits below it.
  function heading(text: string, size: number, next?: PdfBlock) {
    // Leaves no heading alone at the foot of a page.
    makeRoom(size * 6 + (typeof next === 'object' && 'pictures' in next ? PICTURE_HEIGHT : 0));
    if (y > MARGIN) y += size;
    row([{ text, font: 'bold', size, width: pageWidth }]);
    y += PADDING;
  }

  async function table({ head, widths, rows }: PdfTable) {
    const whole = widths.reduce((a, b) => a + b, 0);
    // Shares of `[1, 4]` give a fifth and four fifths of the width. A text missing from a row
    // becomes an empty cell.
    const cellsOf = (texts: string[], style: Style) =>
      widths.map((share, column) => ({
        ...style,
        text: texts[column] ?? '',
        width: (pageWidth * share) / whole,
      }));
    // Calls `row` without `onNewPage`: a head that itself reaches a new page must not draw itself
    // again.
    const drawHead = () => {
      row(cellsOf(head, LABEL));
      rule('#333');
    };
    y += PADDING;
    // 50 points hold a head of one line with its rule (14 + 6) and two lines of the first row.
    makeRoom(TEXT.size * 5);
    drawHead();
    for (const texts of rows) {
      row(cellsOf(texts, TEXT), drawHead);
      rule('#ccc');
      // Calls go on while a long document is made.
      await nextTurn();
    }
  }

  function pictures(all: Buffer[]) {
    const width = pageWidth / 2;
    for (let first = 0; first < all.length; first += 2) {
      makeRoom(PICTURE_HEIGHT);
      for (const [column, picture] of all.slice(first, first + 2).entries()) {
        // A picture that came through a worker's data is a plain Uint8Array, so it is made a
        // Buffer again.
        pdf.image(Buffer.from(picture), MARGIN + PADDING + column * width, y, {
          fit: [width - 2 * PADDING, PICTURE_HEIGHT],
        });
      }
      y += PICTURE_HEIGHT + 2 * PADDING;
    }
  }

  function labelled([label, value]: [string, string]) {
    row([
      { ...LABEL, text: label, width: pageWidth * 0.28 },
      { ...TEXT, text: value, width: pageWidth * 0.72 },
    ]);
    y += PADDING / 2;
  }

  for (const [place, block] of blocks.entries()) {
    // The string has to be sorted out first, because `in` throws on anything but an object.
    if (block === 'new page') newPage();
    else if ('heading' in block) heading(block.heading, 18);
    else if ('subheading' in block) heading(block.subheading, 13, blocks[place + 1]);
    else if ('text' in block) row([{ ...TEXT, text: block.text, width: pageWidth }]);
    else if ('lines' in block) for (const line of block.lines) labelled(line);
    else if ('table' in block) await table(block.table);
    else pictures(block.pictures);
    await nextTurn();
  }

  const { count } = pdf.bufferedPageRange();
  for (let page = 0; page < count; page++) {
    const number = `${page + 1} / ${count}`;
    pdf.switchToPage(page);
    pdf.font('regular', 8).fillColor('#555');
    pdf.text(number, (pdf.page.width - pdf.widthOfString(number)) / 2, bottom + 20, { lineBreak: false });
  }
  // `end` writes out the pages that were held back, so nothing can be drawn after it.
  pdf.end();
  return buffer(pdf);
}
