import { isRecord } from '../../src/shared/checks/isRecord.ts';

interface Simple {
  text: string;
  number: number;
  flag: boolean;
  anything: unknown;
}

/** What a value must be: `'text'`, a list `['text']`, or a record `{ title: 'text' }`, whose other fields are free. */
export type Shape = keyof Simple | readonly [Shape] | { readonly [field: string]: Shape | undefined };

/** Any field may be missing or null. A route that needs one has to check that itself. */
export type Shaped<Form> = Form extends keyof Simple
  ? Simple[Form]
  : Form extends readonly [infer Entry]
    ? Shaped<Entry>[]
    : { [Field in keyof Form]?: Shaped<Form[Field]> | null };

const TYPES = { text: 'string', number: 'number', flag: 'boolean' };

export function hasShape<const Form extends Shape>(value: unknown, shape: Form): value is Shaped<Form> {
  return fits(value, shape);
}

function fits(value: unknown, shape: Shape): boolean {
  if (shape === 'anything') return true;
  if (typeof shape === 'string') return typeof value === TYPES[shape];
  if (Array.isArray(shape)) return Array.isArray(value) && value.every((entry) => fits(entry, shape[0]));
  if (!isRecord(value)) return false;
  return Object.entries(shape).every(
    ([field, form]) => !form || (value[field] ?? null) === null || fits(value[field], form),
  );
}
