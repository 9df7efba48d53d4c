import type { MachineType } from '../../../../protocol/machines.ts';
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

import '../masterdata.css';

const MachineTypesDialog = lazyPart(() => import('./MachineTypesDialog.tsx'));

/** The kinds of machines. */
export default function MachineTypesList() {
  const { dialogs } = useShell();
  const masterdata = useService(createMasterdata);
  const t = useTexts();
  const list = useRecords(masterdata.getMachineTypes);
  const { load } = list;
  const remove = useMasterdataRemoval(load);

  const edit = (localMachineType?: MachineType) =>
    void dialogs.show(MachineTypesDialog, { localMachineType }, { fullscreen: true }).then(load, load);

  return (
    <ViewFrame actions={<AddButton onClick={() => edit()} />}>
      <RecordList
        list={list}
        emptyIcon="maps:category"
        emptyText={t('views.directive.machine.types.list.noTypes')}
        narrowRowHeight={88}
      >
        {(type) => (
          <li key={type._id} className="record-row">
            <span className="record-row-words has-two-lines">
              <span>{type.name}</span>
              <span>{type.description}</span>
            </span>
            <RecordButtons
              name={type.name}
              onEdit={() => edit(type)}
              onRemove={() =>
                void remove(t('views.directive.machine.types.list.confirmDelete'), () =>
                  masterdata.deleteMachineType(type._id),
                )
              }
            />
          </li>
        )}
      </RecordList>
    </ViewFrame>
  );
}
