import type { MachineType } from '../../../../protocol/machines.ts';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { PendingRecords } from '../../../components/records/PendingRecords.tsx';
import { findIn } from '../../../components/records/useDraft.ts';
import { useForm } from '../../../components/records/useForm.ts';
import { recordsIn, useRecords } from '../../../components/records/useRecords.ts';
import { useSaveOnce } from '../../../components/records/useSaveOnce.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService } from '../../../core/useShell.ts';
import { DescriptionField } from '../DescriptionField.tsx';
import { CustomFieldsLayoutGenerator } from '../fields/CustomFieldsLayoutGenerator.tsx';
import { FormDialog } from '../FormDialog.tsx';
import { createMasterdata } from '../masterdata.ts';

const emptyType = { name: '', description: '', fields: [] as string[] };

/** `chosen` is a field that is about to be added. */
const draftOf = (type: Omit<MachineType, '_id'> = emptyType) => ({ ...type, chosen: '' });

/** Names a kind of machine, and says which fields it has. */
export default function MachineTypesDialog({
  locals: { localMachineType },
  close,
  cancel,
}: DialogProps<{ localMachineType?: MachineType }>) {
  const masterdata = useService(createMasterdata);
  const t = useTexts();
  const text = (name: string) => t(`views.dialog.machineType.${name}`);
  const list = useRecords(masterdata.getFields);
  const { records: known } = list;
  const { form, draft, isSaving, change, field, save } = useForm(draftOf(localMachineType), {
    find: findIn(masterdata.getMachineTypes, localMachineType, draftOf),
    check: ({ name, description }) => ({
      ...(!name && { name: text('nameRequired') }),
      ...(!description && { description: text('descriptionRequired') }),
    }),
  });

  const getOthers = localMachineType ? undefined : masterdata.getMachineTypes;
  const saveOnce = useSaveOnce(getOthers, ({ name }) => name);

  const submit = async () => {
    if (!Array.isArray(known)) return;
    const isSaved = await save(async ({ name, description, fields, chosen }) => {
      // A colleague may have made some of them since the editor was opened.
      const all = await masterdata
        .getFields()
        .then(recordsIn)
        .catch(() => known);
      const present = [...new Set([...fields, chosen])].filter((id) => all.some(({ _id }) => _id === id));
      return saveOnce(name, (made) =>
        masterdata.saveMachineType({ name, description, fields: present }, localMachineType?._id ?? made),
      );
    });
    if (isSaved) close();
  };

  return (
    <FormDialog
      title={text('heading')}
      form={form}
      isSaving={isSaving}
      canSave={Array.isArray(known)}
      onSave={submit}
      onClose={cancel}
    >
      <StyledTextField required label={text('name')} {...field('name')} />
      <DescriptionField label={text('description')} {...field('description')} value={draft.description} />
      {Array.isArray(known) ? (
        <CustomFieldsLayoutGenerator
          fields={draft.fields}
          known={known}
          chosen={draft.chosen}
          onChange={change}
        />
      ) : (
        <PendingRecords {...list} />
      )}
    </FormDialog>
  );
}
