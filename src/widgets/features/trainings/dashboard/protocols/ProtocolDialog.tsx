import { useEffect, useEffectEvent, useRef, useState, type ComponentProps } from 'react';

import { DialogFrame } from '../../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../../ui/dialogs/DialogWindow.tsx';
import { useWindowSize } from '../../../../../ui/hooks/useWindowSize.ts';
import { SelectList } from '../../../../../ui/inputs/SelectList.tsx';
import { useKit } from '../../../../../ui/kit.ts';
import { ListNotice } from '../../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../../ui/notices/Loader.tsx';
import { useService, useTexts, useWidgets } from '../../../../app/useWidgets.ts';
import { createTrainingView } from '../trainingView.ts';
import { exportProtocolTable } from './protocolRules.ts';
import { ProtocolTable } from './ProtocolTable.tsx';

import './protocols.css';

interface ProtocolDialogProps {
  title: string;
  filter: ComponentProps<typeof SelectList>;
  /** What an export writes before the name of the filter. */
  filterName: string;
  /** Missing until the server has told them. */
  rows: ComponentProps<typeof ProtocolTable>['rows'] | undefined;
  hasFailed: boolean;
  table: Omit<ComponentProps<typeof ProtocolTable>, 'rows' | 'onExport'>;
  canExport?: boolean;
  /** Asks the server for the rows. */
  onRequest(): void;
  onClose(): void;
}

/** Shows how far one course's people, or one person in their courses, have got. */
export function ProtocolDialog(props: ProtocolDialogProps) {
  const { title, filter, filterName, rows, hasFailed, table, canExport, onRequest, onClose } = props;
  const t = useTexts();
  const { notify } = useKit();
  const { dateToString } = useWidgets().translationService;
  const trainingView = useService(createTrainingView);
  const isNarrow = useWindowSize().width < 431;

  // The rows are also missing when the courses were loaded anew under the open dialog.
  const isMissing = !rows && !hasFailed;
  const isRetried = useRef(false);
  const request = useEffectEvent(() => {
    if (!isRetried.current) onRequest();
    isRetried.current = false;
  });
  useEffect(() => {
    if (isMissing) request();
  }, [isMissing]);
  const retry = () => {
    isRetried.current = true;
    onRequest();
  };
  // People have gone on since it was open last.
  const renew = useEffectEvent(() => {
    if (hasFailed) retry();
    else if (rows) onRequest();
  });
  useEffect(() => renew(), []);
  // Until the new ones are there the table stays, with what was sought in it.
  const [shown, setShown] = useState(rows);
  if (rows && rows !== shown) setShown(rows);

  const onExport: ComponentProps<typeof ProtocolTable>['onExport'] = async (format, columns, left) => {
    const additionalInfo = [
      { key: filterName, value: filter.selectedItem.text, showKey: true },
      {
        key: t('training.dashboard.protocols.trainings.dialog.table.data.date'),
        value: dateToString(new Date()),
        showKey: true,
      },
    ];
    const body = exportProtocolTable(format, title, columns, left, additionalInfo);
    const outcome = body && (await trainingView.requestExportProtocolData(body));
    if (outcome && 'error' in outcome) notify(t('general.label.error'), 'error');
  };

  return (
    <DialogWindow className="training-protocol" fullScreen={isNarrow} onClose={onClose}>
      <DialogFrame title={title} className="training-protocol-content" onClose={onClose}>
        <SelectList dense {...filter} />
        {hasFailed ? (
          <ListNotice icon="error_outline" text={t('general.label.error')} onRetry={retry} />
        ) : shown ? (
          <ProtocolTable {...table} rows={shown} onExport={canExport ? onExport : undefined} />
        ) : (
          <Loader size="small" />
        )}
      </DialogFrame>
    </DialogWindow>
  );
}
