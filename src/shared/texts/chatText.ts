/** Chat travels URI-encoded. A text that isn't is shown as it came. */
export function decodeChatText(message: unknown): string {
  if (typeof message !== 'string') return '';
  try {
    return decodeURIComponent(message);
  } catch {
    return message;
  }
}

/** A paste that was cut inside an emoji leaves half a character, which has no encoding. */
export const encodeChatText = (text: string): string =>
  encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD'));

const PICTURE = String.raw`\p{Extended_Pictographic}[\p{Emoji_Modifier}\uFE0F\u{E0020}-\u{E007F}]*`;
const FLAG = String.raw`\p{Regional_Indicator}{2}`;
const KEYCAP = String.raw`[#*0-9]\uFE0F?\u20E3`;
// Spelled out, for the web views of older phones don't know `\p{RGI_Emoji}`.
const ONE_EMOJI = new RegExp(`^(?:${FLAG}|${KEYCAP}|${PICTURE}(?:\u200D${PICTURE})*)$`, 'u');

export const isOneEmoji = (text: string): boolean => ONE_EMOJI.test(text);

export const withEmoji = (text: string, emoji: string): string => (text ? `${text} ${emoji}` : emoji);
