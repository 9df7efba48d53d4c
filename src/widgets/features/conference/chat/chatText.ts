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
