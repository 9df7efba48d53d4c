import { HTTPException } from 'hono/http-exception';

/** Ends the import of a whole file, with a word that the client has a text for. */
export const refuse = (word: string) => new HTTPException(422, { res: new Response(word, { status: 422 }) });

/** Table programs write in three ways; the last reads everything. */
function decode(bytes: Uint8Array): string {
  const encoding = bytes[0] === 0xff && bytes[1] === 0xfe ? 'utf-16le' : 'utf-8';
  try {
    return new TextDecoder(encoding, { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}

/** Many countries write a comma into their numbers, and table programs there a semicolon between cells. */
const SEPARATORS = ['\t', ';', ','] as const;

/** In quotes a cell may hold separators and line breaks. A quote that nothing ends is a sign like any other. */
const cellBefore = (end: (typeof SEPARATORS)[number]) =>
  new RegExp(
    `[^\\S${end}\\n]*(?:"([^"]*(?:""[^"]*)*)"[^\\S${end}\\n]*(?=${end}|\\n|$)|([^${end}\\n]*))(${end}|\\n|$)`,
    'y',
  );

/** The cells of each line that has any. */
export function cellsOf(text: string, separator: (typeof SEPARATORS)[number]): string[][] {
  const lines: string[][] = [[]];
  const cell = cellBefore(separator);
  while (cell.lastIndex < text.length) {
    const [, quoted, plain = '', end] = cell.exec(text)!;
    lines.at(-1)!.push((quoted?.replaceAll('""', '"') ?? plain).trim());
    if (end === '\n') lines.push([]);
  }
  return lines.filter((line) => line.some(Boolean));
}

const COLUMNS = ['name', 'email', 'role', 'team', 'language'] as const;

export type Row = Record<(typeof COLUMNS)[number], string>;

const NEEDED = ['name', 'email'];

/** The rows of a file of users. Its first line names the columns, in any order; others are passed over. */
export function rowsOf(bytes: Uint8Array): Row[] {
  const text = decode(bytes);
  if (!text.trim()) throw refuse('FILE_EMPTY');
  // oxlint-disable-next-line no-control-regex -- no text has them
  if (/[\0-\x08]/.test(text)) throw refuse('FILE_NOT_TEXT');
  const [headLine = ''] = text.trimStart().split('\n');
  const separator = SEPARATORS.find((one) => headLine.includes(one)) ?? ',';
  const [head = [], ...lines] = cellsOf(text, separator);
  const names = head.map((name) => name.toLowerCase());
  if (!NEEDED.every((name) => names.includes(name))) throw refuse('HEAD_LINE_MISSING');
  return lines.map(
    (line) => Object.fromEntries(COLUMNS.map((name) => [name, line[names.indexOf(name)] ?? ''])) as Row,
  );
}
