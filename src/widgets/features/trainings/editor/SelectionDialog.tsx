import type { ReactNode } from 'react';

import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { useWindowSize } from '../../../../ui/hooks/useWindowSize.ts';
import { DataTable } from '../../../../ui/table/DataTable.tsx';
import type { HeadCell, TableRow } from '../../../../ui/table/rules.ts';
import { FormWindow } from '../../editing/FormWindow.tsx';

interface SelectionDialogProps {
  title: string;
  /** The accessible name of the table. */
  label: string;
  headCells: readonly HeadCell[];
  rows: readonly TableRow[];
  /** The column that the rows are sorted by at first, from its end. Without one they keep their own order. */
  orderBy?: string;
  /** What is chosen, where closing the dialog would lose it. */
  draft?: readonly string[];
  /** Keys of the ticked rows. */
  selected: string[];
  onSelect(keys: string[]): void;
  /** Stands in place of the table. */
  notice?: ReactNode;
  /** Stands below the table. */
  children?: ReactNode;
  applyText: string;
  onApply(): void;
  onClose(): void;
}

/** A table whose ticks count once they are applied. */
export function SelectionDialog(props: SelectionDialogProps) {
  const { title, rows, orderBy, selected, onSelect, notice, children, applyText, onApply, onClose } = props;
  const { width } = useWindowSize();

  return (
    <FormWindow
      className="selection-dialog"
      fullScreen={width < 431}
      draft={props.draft?.toSorted()}
      onClose={onClose}
    >
      {(leave) => (
        <DialogFrame
          title={title}
          onClose={leave}
          actions={
            <DialogButton variant="contained" autoFocus onClick={onApply}>
              {applyText}
            </DialogButton>
          }
        >
          {notice || (
            <DataTable
              label={props.label}
              headCells={props.headCells}
              rows={rows}
              order={orderBy ? 'desc' : 'asc'}
              orderBy={orderBy ?? ''}
              rowsPerPage={5}
              rowsPerPageOptions={[5, 10, 25]}
              changeIfMobile
              showSearchbar
              isSelectable
              selected={selected}
              onSelect={onSelect}
            />
          )}
          {children}
        </DialogFrame>
      )}
    </FormWindow>
  );
}
