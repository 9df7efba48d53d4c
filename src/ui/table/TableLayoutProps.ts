import type { HeadCell, Order, TableRow } from './rules.ts';

/** What both layouts of the table draw. */
export interface TableLayoutProps {
  label: string;
  headCells: readonly HeadCell[];
  /** The rows of the page that is open. */
  rows: readonly TableRow[];
  /** Height in px that keeps a page with fewer rows as tall as the others. */
  filler: number;
  dense: boolean;
  orderBy: string;
  order: Order;
  onSort(id: string): void;
  /** Missing when rows can't be selected. */
  selection?: Selection | false;
}

export interface Selection {
  keys: ReadonlySet<string>;
  /** The state of the box that selects all. */
  checked: boolean;
  indeterminate: boolean;
  /** "3 / 12": as many are selected. */
  summary: string;
  toggle(key: string): void;
  toggleAll(all: boolean): void;
}
