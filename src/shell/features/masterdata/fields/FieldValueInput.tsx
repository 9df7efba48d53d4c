import type { FieldValue, Reference } from '../../../../protocol/customFields.ts';
import { DateField } from '../../../../ui/inputs/dates/DateField.tsx';
import { NumberField } from '../../../../ui/inputs/NumberField.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { PickedItems } from '../picker/PickedItems.tsx';
import { selectItems } from '../picker/selectItems.ts';
import { isoOf } from './dates.ts';
import { displayName, type FieldEntry } from './rules.ts';

interface FieldValueInputProps {
  entry: FieldEntry;
  onChange(value: FieldValue): void;
  fault?: string;
}

/** Asks for what a field of a machine holds, each type in its own way. */
export function FieldValueInput({ entry: { field, value }, onChange, fault }: FieldValueInputProps) {
  const { texts } = useShell();
  const { type, required } = field;
  const { minValue: min, maxValue: max } = field.options ?? {};
  const label = displayName(field, texts.language.get());
  const common = { label, error: fault !== undefined, helperText: fault };

  if (type === 'reference') return <ReferenceInput {...{ field, label, value, onChange, fault }} />;
  if (type === 'date') {
    return (
      <DateField
        {...common}
        label={required ? `${label} *` : label}
        withTime
        minutesStep={5}
        format="YYYY-MM-DD HH:mm"
        min={min ? new Date(min) : undefined}
        max={max ? new Date(max) : undefined}
        value={value ? new Date(String(value)) : null}
        onChange={(date) => onChange(date && isoOf(date))}
      />
    );
  }
  if (type === 'number') {
    return <NumberField {...common} required={required} value={value} onChange={onChange} />;
  }
  return (
    <StyledTextField
      {...common}
      required={required}
      multiline={type === 'textarea'}
      rows={type === 'textarea' ? 5 : undefined}
      value={value ?? ''}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

type ReferenceInputProps = Omit<FieldValueInputProps, 'entry'> & Omit<FieldEntry, 'id'> & { label: string };

function ReferenceInput({ field, label, value, onChange, fault }: ReferenceInputProps) {
  const { dialogs, logger } = useShell();
  const t = useTexts();
  const { reference = 'teams', multipleValues = false } = field.options;
  const chosen: readonly Reference[] = Array.isArray(value) ? value : [];
  const names = { reference: t(`views.directive.customFields.for.${reference}`) };

  const select = () =>
    selectItems(dialogs, {
      multiple: multipleValues,
      fetch: { collection: reference, urlParams: `/${reference}` },
      selectedItems: chosen,
    }).then(onChange, logger.dev);

  return (
    <PickedItems
      label={label}
      isRequired={field.required}
      names={chosen.map(({ name }) => name)}
      emptyText={
        field.required ? t('views.directive.customFields.type.reference.selectReferencesPlease', names) : ''
      }
      buttonText={t('views.directive.customFields.type.reference.selectReference', names)}
      onSelect={select}
      fault={fault}
    />
  );
}
