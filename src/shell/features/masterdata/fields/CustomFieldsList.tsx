import type { CustomField } from '../../../../protocol/customFields.ts';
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
import { displayName } from './rules.ts';

import '../masterdata.css';

const CustomFieldsDialog = lazyPart(() => import('./CustomFieldsDialog.tsx'));

/** The fields that machines and other records can have. */
export default function CustomFieldsList() {
  const { dialogs, texts } = useShell();
  const masterdata = useService(createMasterdata);
  const t = useTexts();
  const list = useRecords(masterdata.getFields);
  const { records, load } = list;
  const remove = useMasterdataRemoval(load);

  const text = (key: string) => t(`views.directive.customFields.${key}`);
  const rows = Array.isArray(records)
    ? records.map((field) => ({
        field,
        name: displayName(field, texts.language.get()),
        relations: (field.for ?? []).map((relation) => text(`for.${relation}`)).join(', '),
        type: text(`type.${field.type}`),
      }))
    : records;

  const edit = (localField?: CustomField) =>
    void dialogs.show(CustomFieldsDialog, { localField }, { fullscreen: true }).then(load, load);

  return (
    <ViewFrame actions={<AddButton onClick={() => edit()} />}>
      <RecordList
        list={{ ...list, records: rows }}
        emptyIcon="action:label"
        emptyText={text('list.noFields')}
        legend={
          <div className="field-row field-legend">
            {['name', 'for', 'type', 'actions'].map((name) => (
              <span key={name}>{text(`list.legend.${name}`)}</span>
            ))}
          </div>
        }
      >
        {({ field, name, relations, type }) => (
          <li key={field._id} className="record-row field-row">
            <strong>{name}</strong>
            <span>{relations}</span>
            <span>{type}</span>
            <RecordButtons
              name={name}
              onEdit={() => edit(field)}
              onRemove={() =>
                void remove(t('views.directive.customFields.list.confirmDelete'), () =>
                  masterdata.deleteField(field._id),
                )
              }
            />
          </li>
        )}
      </RecordList>
    </ViewFrame>
  );
}
