import type { CustomField, FieldOptions, FieldType, FieldValue } from '../../../../protocol/customFields.ts';
import type { Machine } from '../../../../protocol/machines.ts';
import { writeMoment, writeSortable } from '../../../../shared/dates.ts';
import { merge } from '../../../../shared/rules/versions.ts';
import { sayOf } from '../../../../shared/texts/texts.ts';
import type { Faults } from '../../../components/records/faults.ts';
import type { Texts } from '../../../core/texts/texts.ts';

/** A field's name in the person's language, or in English. */
export const displayName = ({ name }: Pick<CustomField, 'name'>, language: string): string =>
  name?.[language] || (name?.en ?? '');

export type NewField = Omit<CustomField, '_id'>;

export const emptyField = (type: FieldType): NewField => ({
  type,
  required: false,
  name: { de: '', en: '', fr: '', ru: '' },
  options: { minValue: '', maxValue: '', ...(type === 'reference' && { reference: 'teams' }) },
  for: [],
});

/** `mine` with what others have changed since `before`. Which options there are depends on the type. */
export function joinFields(before: NewField, mine: NewField, theirs: NewField): NewField {
  const joined = merge(before, mine, theirs);
  const changed = [mine, theirs].find(({ type }) => type !== before.type);
  return { ...joined, options: changed?.options ?? merge(before.options, mine.options, theirs.options) };
}

/** A field of a machine with what it holds. */
export interface FieldEntry {
  /** The field's. */
  id: string;
  field: CustomField;
  value: FieldValue;
}

/** The entries without fields that were deleted meanwhile. */
export const entriesOf = (fields: Machine['fields'] = []): FieldEntry[] =>
  fields.flatMap(({ field, value = null }) => (field ? [{ id: field._id, field, value }] : []));

const isGiven = <Value>(value: Value): value is Exclude<Value, null | undefined | ''> =>
  value !== null && value !== undefined && value !== '';

const isMissing = (value: FieldValue) => !isGiven(value) || (Array.isArray(value) && value.length === 0);

/** What can be compared: a number, or the time of a date. */
const sizeOf = ({ type }: CustomField, value: unknown) =>
  type === 'date' ? new Date(String(value)).getTime() : Number(value);

/** Text keys. */
export const BOUND_NAMES = {
  minValue: 'views.directive.customFields.minimumValue',
  maxValue: 'views.directive.customFields.maximumValue',
} as const;

type Words = Pick<Texts, 't' | 'language'>;

const hasBounds = ({ type }: Pick<CustomField, 'type'>) => type === 'number' || type === 'date';

function isWithinBounds(field: CustomField, value: FieldValue): boolean {
  if (!hasBounds(field)) return true;
  const { minValue, maxValue } = field.options ?? {};
  const size = sizeOf(field, value);
  return (
    !Number.isNaN(size) &&
    !(isGiven(minValue) && size < sizeOf(field, minValue)) &&
    !(isGiven(maxValue) && size > sizeOf(field, maxValue))
  );
}

function boundsHint(field: CustomField, name: string, { t, language }: Words): string {
  const { type, options } = field;
  const write = (bound: unknown) =>
    type === 'date' && isGiven(bound) ? writeMoment(new Date(String(bound)), language.get()) : bound;
  const [minValue, maxValue] = [write(options?.minValue), write(options?.maxValue)];
  const text = (key: string) => ` ${sayOf(name, t(`views.dialog.machine.${key}`))}`;
  if (isGiven(minValue) && isGiven(maxValue))
    return `${text('mustBeWithinRange')}: ${minValue} - ${maxValue}`;
  if (isGiven(maxValue)) return `${text('hasToBeSmallerThanMaxValue')} ${maxValue}`;
  return isGiven(minValue) ? `${text('hasToBeGreaterThanMinValue')} ${minValue}` : '';
}

/** What is wrong with the values, by the id of the field. */
export function faultsOf(entries: readonly Omit<FieldEntry, 'id'>[], texts: Words): Faults {
  const { t, language } = texts;
  const faults: Faults = {};
  for (const { field, value } of entries) {
    const name = displayName(field, language.get());
    if (isMissing(value)) {
      if (!field.required) continue;
      const required = sayOf(name, t('views.dialog.machine.fieldRequired'));
      faults[field._id] = required + boundsHint(field, name, texts);
    } else if (!isWithinBounds(field, value)) {
      const hint = boundsHint(field, name, texts).trim();
      faults[field._id] = hint || sayOf(name, t('views.dialog.machine.valueInvalid'));
    }
  }
  return faults;
}

/** What is wrong with a field's own bounds: one is half typed, or the highest lies below the lowest. */
export function boundFaults(field: NewField, texts: Words): Faults {
  const { minValue = '', maxValue = '' } = field.options;
  const entryOf = (_id: 'minValue' | 'maxValue', options: FieldOptions, value: FieldValue) => {
    const name = { en: texts.t(BOUND_NAMES[_id]) };
    return { field: { ...field, _id, name, options, required: false }, value };
  };
  const entries = [
    entryOf('minValue', { minValue: '', maxValue: '' }, minValue),
    entryOf('maxValue', { minValue, maxValue: '' }, maxValue),
  ];
  return hasBounds(field) ? faultsOf(entries, texts) : {};
}

export function valueInWords({ type }: Pick<CustomField, 'type'>, value: FieldValue): string {
  if (isMissing(value)) return '""';
  if (Array.isArray(value)) return value.map(({ name }) => name).join(', ');
  const text = String(value);
  return (type === 'date' && writeSortable(new Date(text))) || text;
}

/** What a machine's fields hold, in one line. */
export const readableFields = (fields: Machine['fields'] | undefined, language: string): string =>
  entriesOf(fields)
    .map(({ field, value }) => `${displayName(field, language)}: ${valueInWords(field, value)}  `)
    .join('');
