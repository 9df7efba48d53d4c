import type { LocalizedText } from '../../../protocol/instructions.ts';

/** What editors leave of a text that was deleted. Stored, it would hide the English one from that language's readers. */
const LEFTOVER = /^(?:<\/?(?:p|div|br|h\d|ul|ol|li|blockquote|pre)(?:\s[^>]*)?>|\s)*$/;

export const withoutLeftover = (html: string): string => (LEFTOVER.test(html) ? '' : html);

export const withoutLeftovers = (text: LocalizedText): LocalizedText =>
  Object.fromEntries(Object.entries(text).map(([code, html]) => [code, withoutLeftover(html)]));
