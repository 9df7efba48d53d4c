/** Older texts hold a line break as the replacement character. */
export const withLineBreaks = (html = ''): string => html.replaceAll('\uFFFD', '<br>');
