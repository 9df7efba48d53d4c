import type { CustomField, FieldType, FieldValue } from '../../../src/protocol/customFields.ts';
import { hasShape } from '../../core/shape.ts';

type Typed = Pick<CustomField, 'type'>;

const isText = (value: unknown) => typeof value === 'string';

const FITS: Record<FieldType, (value: unknown) => boolean> = {
  text: isText,
  textarea: isText,
  number: (value) => typeof value === 'number',
  date: (value) => isText(value) && !Number.isNaN(Date.parse(String(value))),
  reference: (value) => hasShape(value, [{ _id: 'text', name: 'text' }]) && value.every(({ _id }) => _id),
};

/** Any field may be empty. */
export const holds = ({ type }: Typed, value: unknown): value is FieldValue =>
  value === null || value === '' || FITS[type](value);

/** A value that was entered as a number reads as a text if its field asks for one by now. */
export const asAskedFor = ({ type }: Typed, value: unknown): unknown =>
  typeof value === 'number' && FITS[type]('') ? String(value) : value;

/** A stored value as its field has it now. */
export function readValue(field: Typed, value: FieldValue = null): FieldValue {
  const asked = asAskedFor(field, value);
  return holds(field, asked) ? asked : null;
}

/** Whether a value would be lost, or read as something else, if its field got another type. */
export function isLost(value: FieldValue | undefined, before: Typed, after: Typed): boolean {
  if (before.type === after.type || !readValue(before, value)) return false;
  if (typeof value === 'number') return readValue(after, value) === null;
  return !(before.type === 'text' && after.type === 'textarea');
}
