import type { TablePaginationActionsProps } from '@mui/material/TablePaginationActions';

import { IconButton } from '../IconButton.tsx';

/** One page back, one page on. */
export function PageButtons(props: TablePaginationActionsProps) {
  const { className, count, page, rowsPerPage, onPageChange, getItemAriaLabel } = props;
  return (
    <div className={className}>
      <IconButton
        icon="chevron_left"
        label={getItemAriaLabel('previous')}
        disabled={page === 0}
        onClick={(event) => onPageChange(event, page - 1)}
      />
      <IconButton
        icon="chevron_right"
        label={getItemAriaLabel('next')}
        disabled={(page + 1) * rowsPerPage >= count}
        onClick={(event) => onPageChange(event, page + 1)}
      />
    </div>
  );
}
