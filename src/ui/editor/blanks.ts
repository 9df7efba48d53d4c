/** Blanks in a row, and those at a line's ends, would vanish wherever the text is shown or read again. */
export const keepBlanks = (line: string): string => line.replaceAll(/^ | (?= |$)/g, '\u00a0');

/** What HTML takes for a mere gap between words or tags. */
export const isBlank = (text: string): boolean => /^[ \t\r\n]*$/.test(text);
