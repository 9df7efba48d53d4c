import type { Machine } from '../../../../protocol/machines.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { RecordList } from '../../../components/records/RecordList.tsx';
import { useRecords } from '../../../components/records/useRecords.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { ViewFrame } from '../../admin/ViewFrame.tsx';
import { AddButton } from '../AddButton.tsx';
import { createMasterdata } from '../masterdata.ts';
import { RecordButtons } from '../RecordButtons.tsx';
import { useMasterdataRemoval } from '../useMasterdataRemoval.ts';
import { createMachines } from './machines.ts';
import { MachineWords } from './MachineWords.tsx';

const MachineDialog = lazyPart(() => import('./MachineDialog.tsx'));

/** All machines, each with what its fields hold. */
export default function MachineList() {
  const { dialogs } = useShell();
  const masterdata = useService(createMasterdata);
  const t = useTexts();
  const list = useRecords(masterdata.getMachines);
  const { records, load } = list;
  const remove = useMasterdataRemoval(load);
  const { prepare } = useService(createMachines);
  const machines = Array.isArray(records) ? prepare(records) : records;

  const edit = (localMachine: Machine | null) =>
    void dialogs.show(MachineDialog, { localMachine }, { fullscreen: true }).then(load, load);

  return (
    <ViewFrame actions={<AddButton onClick={() => edit(null)} />}>
      <RecordList
        list={{ ...list, records: machines }}
        emptyIcon="maps:local_laundry_service"
        emptyText={t('views.directive.machine.list.noMachines')}
        rowHeight={88}
        narrowRowHeight={128}
      >
        {(machine) => (
          <li key={machine._id} className="record-row">
            <MachineWords machine={machine} />
            <RecordButtons
              name={machine.name}
              onEdit={() => edit(machine)}
              onRemove={() =>
                void remove(t('views.directive.machine.list.confirmDelete'), () =>
                  masterdata.deleteMachine(machine._id),
                )
              }
            />
          </li>
        )}
      </RecordList>
    </ViewFrame>
  );
}
