import MenuItem from '@mui/material/MenuItem';

import {
  FIELD_TYPES,
  RELATIONS,
  type CustomField,
  type FieldValue,
} from '../../../../protocol/customFields.ts';
import { CheckLine } from '../../../../ui/inputs/CheckLine.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { findIn } from '../../../components/records/useDraft.ts';
import { useForm } from '../../../components/records/useForm.ts';
import { useSaveOnce } from '../../../components/records/useSaveOnce.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { FormDialog } from '../FormDialog.tsx';
import { createMasterdata } from '../masterdata.ts';
import { SelectSeveral } from '../SelectSeveral.tsx';
import { CustomFields } from './CustomFields.tsx';
import { boundFaults, emptyField, joinFields, valueInWords, type NewField } from './rules.ts';

/** A new field has no type until somebody chooses one. */
interface Draft {
  field: NewField | CustomField | null;
}

/** Defines a field, new or known. */
export default function CustomFieldsDialog({
  locals: { localField },
  close,
  cancel,
}: DialogProps<{ localField?: CustomField }>) {
  const masterdata = useService(createMasterdata);
  const t = useTexts();
  const text = (name: string) => t(`views.dialog.customFields.${name}`);
  const { texts } = useShell();
  const { form, draft, faults, isSaving, change, save } = useForm<Draft>(
    { field: localField ?? null },
    {
      find: findIn(masterdata.getFields, localField, (field) => ({ field })),
      join: (before, mine, theirs) => ({
        field:
          before.field && mine.field && theirs.field && joinFields(before.field, mine.field, theirs.field),
      }),
      quote: ([, name = '', option], value, { field }) =>
        field && option && name === 'options'
          ? [option, valueInWords(field, value as FieldValue)]
          : [name, String(value)],
      textOf: (message) => (message === 'TYPE_IN_USE' ? text('typeInUse') : undefined),
      check: ({ field }) => ({
        ...(field?.for.length === 0 && { for: text('relationsRequired') }),
        ...(!field?.name.en && { name: text('fieldNameRequired') }),
        ...(!field && { type: text('fieldTypeRequired') }),
        ...(field && boundFaults(field, texts)),
      }),
    },
  );
  const { field } = draft;
  const set = (changes: Partial<NewField>) => field && change({ field: { ...field, ...changes } });

  const saveOnce = useSaveOnce(localField ? undefined : masterdata.getFields, ({ name }) => name?.en);

  const submit = async () => {
    const isSaved = await save(
      async ({ field }) =>
        field && saveOnce(field.name.en, (_id) => masterdata.saveField(_id ? { ...field, _id } : field)),
    );
    if (isSaved) close();
  };

  return (
    <FormDialog
      title={t('admin.button.customFields')}
      form={form}
      isSaving={isSaving}
      canSave={field !== null}
      onSave={submit}
      onClose={cancel}
    >
      <StyledTextField
        select
        label={t('views.directive.machine.types.layout.selectNewField')}
        value={field?.type ?? ''}
        onChange={({ target }) => {
          const type = FIELD_TYPES.find((one) => one === target.value);
          // What was entered stays, and a known field keeps its id; only the options depend on the type.
          const fresh = type && emptyField(type);
          if (fresh) change({ field: { ...fresh, ...field, type, options: fresh.options } });
        }}
        error={'type' in faults}
        helperText={faults.type}
      >
        {FIELD_TYPES.map((type) => (
          <MenuItem key={type} value={type}>
            {t(`views.directive.customFields.type.${type}`)}
          </MenuItem>
        ))}
      </StyledTextField>
      {field && (
        <>
          <CustomFields field={field} onChange={set} faults={faults} />
          <SelectSeveral
            label={text('connectedTo')}
            items={RELATIONS.map((id) => ({ id, text: t(`views.directive.customFields.for.${id}`) }))}
            chosen={field.for}
            onChange={(chosen) => set({ for: RELATIONS.filter((name) => chosen.includes(name)) })}
            fault={faults.for}
          />
          <CheckLine
            label={text('isRequired')}
            checked={field.required}
            onChange={(required) => set({ required })}
          />
        </>
      )}
    </FormDialog>
  );
}
