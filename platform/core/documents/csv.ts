export type Cell = string | number | undefined;

/** Without it spreadsheets read the file in their system's old encoding. */
const UTF8_MARK = '\uFEFF';

/** A spreadsheet would run it, also behind blanks; the wide forms count where Japanese is typed. */
const FORMULA = /^(\s*[=+\-@＝＋－＠]|[\t\r])/;

function written(cell: Cell): string {
  if (typeof cell !== 'string') return String(cell ?? '');
  // A spreadsheet that splits at semicolons sees a new cell behind each, whatever the quotes say.
  const text = (FORMULA.test(cell) ? `'${cell}` : cell).replace(/([;\t\r\n])(?=[ "]*[=+\-@])/g, "$1'");
  return /[",;\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** Rows as RFC 4180 has them. No cell is taken for a formula. */
export const csvOf = (rows: Cell[][]) =>
  UTF8_MARK + rows.map((row) => `${row.map(written).join(',')}\r\n`).join('');
