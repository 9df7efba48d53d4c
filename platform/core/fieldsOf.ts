import { isRecord } from '../../src/shared/checks/isRecord.ts';

/** The fields of something that should be a record; anything else has none. */
export const fieldsOf = (value: unknown) => (isRecord(value) ? value : {});

/** Something that should be a text; anything else is the empty one. */
export const textOf = (value: unknown, longest = Infinity) =>
  typeof value === 'string' ? value.slice(0, longest) : '';
