/** A number that one can reckon with: neither NaN nor infinite. */
export const isNumber = (value: unknown): value is number => Number.isFinite(value);
