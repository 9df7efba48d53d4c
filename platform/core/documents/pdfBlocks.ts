export interface PdfTable {
  /** Stands again on every page that the table reaches. */
  head: string[];
  /** Each column's share of the page: `[1, 6, 2]`. */
  widths: number[];
  rows: string[][];
}

export interface PdfLayout {
  /** Labels and the first column stand at the right. */
  isRightToLeft?: boolean;
}

/** What a PDF is made of, from top to bottom. Every text may be of any script and length. */
export type PdfBlock =
  | { heading: string }
  | { subheading: string }
  | { text: string }
  | { lines: [label: string, value: string][] }
  | { table: PdfTable }
  /** JPEG or PNG, two in a row. */
  | { pictures: Buffer[] }
  | 'new page';
