/*
 * Tests what the CSV and PDF documents hold and how lines are set. The PDFs are read back with
 * `pagesOfPdf`, so their text is compared as a reader finds it.
 */
import { expect, test } from 'vitest';

import { csvOf } from './csv.ts';
import { pdfOf } from './pdf.ts';
import { pagesOfPdf } from './testing.ts';
import { typeset } from './typeset.ts';

// An apostrophe goes before a text that a spreadsheet would run, also behind a semicolon. The
// number -5 gets none, as only strings are tested for formulas.
test.each([
  ['Größe ポンプ', 'Größe ポンプ'],
  ['a, "b"\nc', '"a, ""b""\nc"'],
  ['=1+1', "'=1+1"],
  [' @SUM(A1)', "' @SUM(A1)"],
  ['a;-2+3', `"a;'-2+3"`],
  [-5, '-5'],
  [undefined, ''],
])('the cell %j is written as %j', (cell, written) => {
  expect(csvOf([[cell, 'x']])).toBe(`\uFEFF${written},x\r\n`);
});

// The last text is a code point without a glyph, so it must come back as U+FFFD.
test('a PDF holds every script, and marks what no font has', async () => {
  const texts = ['Größe Łódź', 'Насос', 'Máy bơm thủy lực', 'ポンプ', '泵站', '펌프', '<b>bold</b>'];
  const [page] = await pagesOfPdf(
    await pdfOf('', 'Scripts', [
      { heading: 'ポンプ 4' },
      ...texts.map((text) => ({ text })),
      { text: 'a\u{10FFFD}' },
    ]),
  );
  for (const text of [...texts, 'ポンプ 4', 'a\uFFFD']) expect(page).toContain(text);
});

test('a long table loses nothing and repeats its head on numbered pages', async () => {
  // Row 3 has 2000 words and must run on over pages; the other 79 have five each, which gives the
  // sum at the end.
  const rows = Array.from({ length: 80 }, (_, place) => [
    `row${place}`,
    'word '.repeat(place === 3 ? 2000 : 5),
  ]);
  const table = { head: ['Step', 'Text'], widths: [1, 4], rows };
  const pages = await pagesOfPdf(await pdfOf('', 'Steps', [{ table }]));
  expect(pages.length).toBeGreaterThan(3);
  for (const [place, page] of pages.entries()) {
    // A page begins with the head at once, because the title goes into the file's properties and
    // isn't drawn.
    expect(page).toMatch(/^Step Text/);
    expect(page).toContain(`${place + 1} / ${pages.length}`);
  }
  expect(pages.join().match(/word/g)).toHaveLength(2000 + 79 * 5);
});

test('nothing else stands still while an endless word is drawn', async () => {
  // Loads the library beforehand, so that the loading doesn't count as a pause below.
  await pdfOf('', 'First', [{ text: 'loads the library' }]);
  let longest = 0;
  let last = performance.now();
  const beat = setInterval(() => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  }, 1);
  const started = performance.now();
  // With over 2000 characters the text is drawn in a worker. Drawn in this thread, it would hold
  // up the timer for about as long as the drawing takes, and the longest gap would exceed a third.
  const document = await pdfOf('', 'Steps', [{ text: `a${'\u0301'.repeat(31_000)}` }]);
  const took = performance.now() - started;
  clearInterval(beat);
  expect(longest).toBeLessThan(took / 3);
  expect(await pagesOfPdf(document)).toHaveLength(1);
});

/**
 * Each character measures 1, so a width is a number of characters: "one two " just fills 8, and
 * "three" moves on.
 */
const runsOf = (text: string, setting: { width: number; isRightToLeft?: boolean }) =>
  typeset(text, { ...setting, font: 'regular', measure: (run) => run.text.length }).map(({ runs }) =>
    runs.map((run) => run.text),
  );

// Runs are listed as they stand on the page, so the first word of a Persian line comes last.
// Persian digits stay runs of their own, and "<" turns into ">".
test.each([
  ['one two three', 8, [['one two '], ['three']]],
  ['abcdefgh', 3, [['abc'], ['def'], ['gh']]],
  ['فشار 180 bar است', 99, [['است', ' ', 'bar', ' ', '180', ' ', 'فشار']]],
  ['پمپ ۱۲', 99, [['۱', '۲', ' ', 'پمپ']]],
  ['Pump پمپ آب 4.', 99, [['Pump ', '4', ' ', 'آب', ' ', 'پمپ', '.']]],
  ['گشتاور ۲۵٫۶', 99, [['۲', '۵', '٫', '۶', ' ', 'گشتاور']]],
  ['دما < 40', 99, [['40', ' ', '>', ' ', 'دما']]],
])('"%s" is set from left to right', (text, width, lines) => {
  expect(runsOf(text, { width })).toEqual(lines);
});

test('in a Persian document a sentence that begins with a Latin word still runs from right to left', () => {
  // The second line has no letter that runs from right to left, so it keeps its own direction.
  expect(runsOf('HX-200 را ببندید.\nLock it.', { width: 99, isRightToLeft: true })).toEqual([
    ['.', 'ببندید', ' ', 'را', ' ', 'HX-200'],
    ['Lock it.'],
  ]);
});
