import type { HeadCell } from '../../../ui/table/rules.ts';

interface ColumnLook {
  icon?: string;
  isTitle?: boolean;
  wrap?: boolean;
}

/** A column as all tables of trainings have it. `look` is for narrow windows, where each row is a block. */
export const column = (id: string, label: string, look: ColumnLook = {}): HeadCell => ({
  id,
  label,
  align: 'left',
  sortable: true,
  mobileProps: { render: true, ...look },
});
