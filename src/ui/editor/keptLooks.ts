import { isBlank } from './blanks.ts';

/** What the toolbar can give the words of a kept block: tags, of which the first is written, or a colour. */
const TAGS: Record<string, string[]> = {
  bold: ['strong', 'b'],
  italic: ['em', 'i'],
  underline: ['u'],
  strike: ['s', 'strike'],
  sub: ['sub'],
  super: ['sup'],
};
const COLORS: Record<string, string> = { color: 'color', background: 'background-color' };
const OPPOSITES: Record<string, string> = { sub: 'super', super: 'sub' };

/** The only elements that are ever split or taken away, so cells, rows and lines stay as they are. */
const WRAPPERS = 'a, span, font, b, strong, i, em, u, s, strike, sub, sup, code, mark, small, big';

export const isKeptLook = (look: string): boolean => look in TAGS || look in COLORS || look === 'clean';

function wrappersOf({ parentElement }: Node): HTMLElement[] {
  return parentElement?.matches(WRAPPERS) ? [parentElement, ...wrappersOf(parentElement)] : [];
}

function gives(wrapper: HTMLElement, look: string): boolean {
  if (look === 'clean') return !wrapper.matches('[id], [name]');
  if (look === 'color' && wrapper.matches('font[color]')) return true;
  return TAGS[look]?.includes(wrapper.localName) ?? wrapper.style.getPropertyValue(COLORS[look]!) !== '';
}

export const hasLook = (words: Text, look: string): boolean =>
  wrappersOf(words).some((wrapper) => gives(wrapper, look));

/** Moves all else out of the wrapper, into copies of it. A mere blank stays: nobody could select it there. */
function isolate(words: Text, wrapper: Element): void {
  for (let part: Node = words; part !== wrapper; part = part.parentElement!) {
    const parent = part.parentElement!;
    const parts: Node[] = [...parent.childNodes];
    const place = parts.indexOf(part);
    for (const side of ['before', 'after'] as const) {
      const others = side === 'before' ? parts.slice(0, place) : parts.slice(place + 1);
      if (others.every((other) => other instanceof Text && isBlank(other.data))) continue;
      const copy = parent.ownerDocument.importNode(parent);
      copy.removeAttribute('id');
      copy.append(...others);
      parent[side](copy);
    }
  }
}

function takeLook(words: Text, look: string): void {
  for (const wrapper of wrappersOf(words).filter((wrapper) => gives(wrapper, look))) {
    isolate(words, wrapper);
    if (look === 'color') wrapper.removeAttribute('color');
    if (COLORS[look]) wrapper.style.removeProperty(COLORS[look]);
    if (!wrapper.getAttribute('style')) wrapper.removeAttribute('style');
    if (COLORS[look] && !wrapper.matches('span')) continue;

    // A tag may carry a colour or a size besides.
    const rest = words.ownerDocument.createElement('span');
    if (look !== 'clean')
      for (const attribute of [...wrapper.attributes])
        rest.setAttributeNode(wrapper.removeAttributeNode(attribute));
    rest.append(...wrapper.childNodes);
    wrapper.replaceWith(...(rest.hasAttributes() ? [rest] : rest.childNodes));
  }
}

/** `value` is a colour, or whether the words shall have the look. */
export function setLook(words: Text, look: string, value: string | boolean): void {
  if (value === true && hasLook(words, look)) return;
  takeLook(words, look);
  if (!value) return;
  if (OPPOSITES[look]) takeLook(words, OPPOSITES[look]);
  const wrapper = words.ownerDocument.createElement(TAGS[look]?.[0] ?? 'span');
  if (typeof value === 'string') wrapper.style.setProperty(COLORS[look]!, value);
  words.replaceWith(wrapper);
  wrapper.append(words);
}
