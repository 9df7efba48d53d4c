export interface TextPart {
  text: string;
  /** Set when the text is an address. */
  href?: string;
}

/** Web, mail and telephone: no other address is ever opened. */
export const isOpenable = (address: string): boolean => /^(?:https?|mailto|tel):/.test(address);

/** "localhost:9000/hook" can be parsed, too, but with "localhost:" as its protocol. */
export const isWebAddress = (text: string): boolean =>
  URL.canParse(text) && /^https?:$/.test(new URL(text).protocol);

/** A link as it is opened: `rel` doubles as the options of its window. */
export interface Link {
  href: string;
  rel: string;
  target: string;
}

/** The link to an address that learns nothing about the app. */
export const linkTo = (href: string): Link => ({ href, rel: 'noopener noreferrer', target: '' });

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
