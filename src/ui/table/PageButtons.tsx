import type { TablePaginationActionsProps } from '@mui/material/TablePaginationActions';
import type { ReactNode } from 'react';

import { IconButton } from '../icons/IconButton.tsx';
import { Choice } from '../inputs/Choice.tsx';
import { useKit } from '../kit.ts';

interface PageButtonsProps extends TablePaginationActionsProps {
  /** Stands between the two buttons. */
  children?: ReactNode;
}

/** One page back, one page on. */
export function PageButtons(props: PageButtonsProps) {
  const { className, count, page, rowsPerPage, onPageChange, getItemAriaLabel, children } = props;
  return (
    <div className={className}>
      <IconButton
        icon="chevron_left"
        label={getItemAriaLabel('previous')}
        disabled={page === 0}
        onClick={(event) => onPageChange(event, page - 1)}
      />
      {children}
      <IconButton
        icon="chevron_right"
        label={getItemAriaLabel('next')}
        disabled={(page + 1) * rowsPerPage >= count}
        onClick={(event) => onPageChange(event, page + 1)}
      />
    </div>
  );
}

/** The same for many pages: any of them can be chosen. */
export function PageChoice(props: TablePaginationActionsProps) {
  const { count, page, rowsPerPage, onPageChange } = props;
  const { t } = useKit();
  const pages = Math.max(1, Math.ceil(count / rowsPerPage));
  return (
    <PageButtons {...props}>
      <Choice
        label={t('reusable.list.page')}
        hidesLabel
        options={Array.from({ length: pages }, (_, place) => ({
          value: String(place),
          text: String(place + 1),
        }))}
        value={String(page)}
        onChange={(chosen) => onPageChange(null, Number(chosen))}
      />
    </PageButtons>
  );
}
