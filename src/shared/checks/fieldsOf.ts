/**
 * What came from others, field by field; what is no record has none. Not a copy: a browser's errors have their `name`
 * from their class, and would lose it.
 */
export const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
