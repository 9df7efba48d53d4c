export const NUMBER_LENGTH = 9;
export const PASSWORD_LENGTH = 5;

/** Writes full-width, Arabic, Persian and Thai digits as 0 to 9: their last four bits are the value. */
export const inLatinDigits = (text: string): string =>
  text.replace(/[０-９٠-٩۰-۹๐-๙]/g, (digit) => String(digit.charCodeAt(0) & 15));

/** The digits of whatever was typed, pasted or handed over; what is too much is cut off. */
export const digitsOf = (text: string, most = Infinity): string =>
  inLatinDigits(text).replace(/\D/g, '').slice(0, most);

/** Writes digits as people read them aloud: "123 456 789". */
export const inGroups = (digits: string): string => digits.replace(/(\d{3})(?=\d)/g, '$1 ');

/** A number for reading, out of any text that holds it. */
export const readableNumber = (text = ''): string => inGroups(digitsOf(text));

/** The place in the grouped text behind as many digits as `before` holds, so that typing goes on there. */
export function caretAfter(before: string, grouped: string): number {
  const wanted = digitsOf(before).length;
  let position = 0;
  for (let seen = 0; seen < wanted && position < grouped.length; position++) {
    if (grouped[position] !== ' ') seen++;
  }
  return position;
}

/** A value of the page's address counts only when it is exactly what the field takes. */
export const fromAddress = (value: string | undefined, length: number): string =>
  value?.length === length && digitsOf(value) === value ? value : '';
