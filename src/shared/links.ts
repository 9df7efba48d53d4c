export interface TextPart {
  text: string;
  /** Set when the text is an address. */
  href?: string;
}

/** Finds the web addresses in a plain text, so that screens can draw links without any HTML. */
export function urlify(text = ''): TextPart[] {
  return text.split(/((?:https?:\/\/|www\.)\S+)/).flatMap((part, position) => {
    if (!part) return [];
    const isAddress = position % 2 === 1;
    return isAddress
      ? { text: part, href: part.startsWith('www.') ? `http://${part}` : part }
      : { text: part };
  });
}
