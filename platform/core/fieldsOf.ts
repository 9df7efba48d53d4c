export { fieldsOf } from '../../src/shared/checks/fieldsOf.ts';

/** Something that should be a text; anything else is the empty one. */
export const textOf = (value: unknown, longest = Infinity) =>
  typeof value === 'string' ? value.slice(0, longest) : '';
