import { isRecord } from './isRecord.ts';

/**
 * What came from others, field by field; a list and what else is no record has none. Not a copy: a browser's errors
 * have their `name` from their class, and would lose it.
 */
export const fieldsOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});
