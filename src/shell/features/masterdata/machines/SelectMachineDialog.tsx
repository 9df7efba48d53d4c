import type { Machine } from '../../../../protocol/machines.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { RecordList } from '../../../components/records/RecordList.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { MachineWords } from './MachineWords.tsx';

/** Asks which machine a call is about; null for none. */
export default function SelectMachineDialog({
  locals: { localMachines, callee },
  close,
  cancel,
}: DialogProps<{ localMachines: Machine[]; callee: string }, Machine | null>) {
  const { platform } = useShell();
  const t = useTexts();
  const text = (name: string) => t(`views.dialog.machine.select.${name}`);
  return (
    <DialogFrame
      title={text('heading.selectMachine')}
      onClose={cancel}
      actions={
        <>
          <DialogButton onClick={() => cancel()}>
            {t('dialog.contacts.outgoingCall.button.goBack')}
          </DialogButton>
          <DialogButton onClick={() => close(null)}>{text('callWithoutMachine')}</DialogButton>
        </>
      }
    >
      <p>{t('dialog.contacts.hmt1.call', { name: callee })}</p>
      <RecordList
        list={{ records: localMachines }}
        emptyIcon="maps:local_laundry_service"
        emptyText={t('views.directive.machine.list.noMachines')}
        rowHeight={88}
        narrowRowHeight={128}
        hasSearch={!platform.vuzix}
      >
        {(machine) => (
          <li key={machine._id} className="record-row">
            <button type="button" className="press-area" onClick={() => close(machine)} vuzix-focus="true">
              <MachineWords machine={machine} />
            </button>
          </li>
        )}
      </RecordList>
    </DialogFrame>
  );
}
