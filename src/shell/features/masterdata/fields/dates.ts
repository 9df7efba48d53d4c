/** The date as records keep it. What is being typed is no date yet, and must not pass for an empty field. */
export const isoOf = (date: Date): string => (Number.isNaN(date.getTime()) ? 'invalid' : date.toISOString());
