import { Icon } from '../icons/Icon.tsx';
import type { TableLayoutProps } from './TableLayoutProps.ts';

type SortLabelProps = Pick<TableLayoutProps, 'orderBy' | 'order' | 'onSort'> & { id: string; label: string };

/** A column's title that sorts by it, with an arrow when it does. */
export function SortLabel({ id, label, orderBy, order, onSort }: SortLabelProps) {
  const isCurrent = id === orderBy;
  return (
    <button
      type="button"
      className={`sort-label${isCurrent ? ' is-current' : ''}`}
      onClick={() => onSort(id)}
      vuzix-focus="true"
    >
      {label}
      <Icon name={isCurrent && order === 'desc' ? 'arrow_downward' : 'arrow_upward'} size={18} />
    </button>
  );
}
