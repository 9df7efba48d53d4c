import { useKit } from '../kit.ts';
import type { CellValue, TableRow } from './rules.ts';

/** A value as people read it. */
export function CellContent({ value }: { value: CellValue }) {
  const { dateToString } = useKit();
  if (!(value instanceof Date)) return value;
  return Number.isNaN(value.getTime()) ? null : dateToString(value);
}

/** The first words of a row, which name its box to those who don't see it. */
export const nameOf = ({ key, data }: TableRow): string =>
  Object.values(data)
    .find((value) => typeof value === 'string' && value !== '')
    ?.toString() ?? key;
