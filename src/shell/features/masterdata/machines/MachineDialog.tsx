import MenuItem from '@mui/material/MenuItem';
import { useCallback } from 'react';

import type { FieldValue } from '../../../../protocol/customFields.ts';
import type { Machine } from '../../../../protocol/machines.ts';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { PendingRecords } from '../../../components/records/PendingRecords.tsx';
import { findIn } from '../../../components/records/useDraft.ts';
import { useForm } from '../../../components/records/useForm.ts';
import { useRecords } from '../../../components/records/useRecords.ts';
import { useSaveOnce } from '../../../components/records/useSaveOnce.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { DescriptionField } from '../DescriptionField.tsx';
import { FieldValueInput } from '../fields/FieldValueInput.tsx';
import { faultsOf, valueInWords } from '../fields/rules.ts';
import { FormDialog } from '../FormDialog.tsx';
import { createMasterdata } from '../masterdata.ts';
import { PickedItems } from '../picker/PickedItems.tsx';
import { selectItems } from '../picker/selectItems.ts';
import { draftOf, joinDrafts } from './machineDraft.ts';

/** Describes a machine: what it is, whose it is, and what the fields of its type hold. */
export default function MachineDialog({
  locals: { localMachine },
  close,
  cancel,
}: DialogProps<{ localMachine: Machine | null }>) {
  const { dialogs, logger, texts } = useShell();
  const masterdata = useService(createMasterdata);
  const t = useTexts();
  const text = (name: string) => t(`views.dialog.machine.${name}`);

  /** Each type with the records of its fields. */
  const getTypes = useCallback(
    async (signal: AbortSignal) => {
      const [types, known] = await Promise.all([
        masterdata.getMachineTypes(signal),
        masterdata.getMachineFields(signal),
      ]);
      const recordOf = (id: string) => known.find(({ _id }) => _id === id) ?? [];
      return types.map((type) => ({ ...type, fields: (type.fields ?? []).flatMap(recordOf) }));
    },
    [masterdata],
  );
  const list = useRecords(getTypes);
  const { records: types } = list;

  const { form, draft, faults, isSaving, change, field, save } = useForm(draftOf(localMachine), {
    find: findIn(masterdata.getMachines, localMachine, draftOf),
    join: joinDrafts,
    check: ({ name, description, type, fields }) => ({
      ...(!type && { type: text('machineTypeRequired') }),
      ...(!description && { description: text('descriptionRequired') }),
      ...(!name && { name: text('nameRequired') }),
      ...faultsOf(fields, texts),
    }),
    quote([name = '', id], value, { fields, stored }) {
      const entry = fields.find((one) => one.id === id);
      if (entry) return [entry.id, valueInWords(entry.field, value as FieldValue)];
      return [name, name === 'type' ? (stored?.type?.name ?? '') : String(value)];
    },
  });
  const { teams, fields } = draft;
  const saveOnce = useSaveOnce(localMachine ? undefined : masterdata.getMachines, ({ name }) => name);

  const submit = async () => {
    const isSaved = await save(({ stored, type, teams, fields, ...others }) =>
      saveOnce(others.name, (_id) =>
        masterdata.saveMachine({
          ...(stored ?? { _id }),
          ...others,
          type: stored?.type?._id === type ? stored.type : type,
          teams: teams.map(({ _id }) => _id),
          fields: fields.map(({ field, value }) => ({ field: field._id, value })),
        }),
      ),
    );
    if (isSaved) close();
  };

  const selectTeams = () =>
    selectItems(dialogs, {
      multiple: true,
      fetch: { collection: 'teams', urlParams: '/teams' },
      selectedItems: teams,
    }).then((teams) => change({ teams }), logger.dev);

  const selectType = (id: string) => {
    const type = Array.isArray(types) && types.find(({ _id }) => _id === id);
    if (!type) return;
    // What both types ask for stays, and what was stored comes back with its type.
    const known = [...fields, ...draftOf(localMachine).fields];
    const valueOf = (id: string) => known.find((entry) => entry.id === id)?.value ?? null;
    change({
      type: id,
      fields: type.fields.map((field) => ({ id: field._id, field, value: valueOf(field._id) })),
    });
  };

  return (
    <FormDialog
      title={t('feature.title.machines')}
      form={form}
      isSaving={isSaving}
      onSave={submit}
      onClose={cancel}
    >
      <StyledTextField required label={text('name')} {...field('name')} />
      <DescriptionField label={text('description')} {...field('description')} value={draft.description} />
      <PickedItems
        label={text('label.teamReferences')}
        names={teams.map(({ name }) => name)}
        emptyText={text('text.noTeamsSelected')}
        buttonText={text('button.selectTeams')}
        onSelect={() => void selectTeams()}
      />
      {Array.isArray(types) ? (
        <StyledTextField
          select
          required
          label={t('views.dialog.machineType.heading')}
          {...field('type')}
          value={types.some(({ _id }) => _id === draft.type) ? draft.type : ''}
          onChange={({ target }) => selectType(target.value)}
        >
          {types.map(({ _id, name, description }) => (
            <MenuItem key={_id} value={_id}>
              {name} - {description}
            </MenuItem>
          ))}
        </StyledTextField>
      ) : (
        <PendingRecords {...list} />
      )}
      {fields.map((entry) => (
        <FieldValueInput
          key={entry.field._id}
          entry={entry}
          fault={faults[entry.field._id]}
          onChange={(value) =>
            change({ fields: fields.map((other) => (other === entry ? { ...entry, value } : other)) })
          }
        />
      ))}
    </FormDialog>
  );
}
