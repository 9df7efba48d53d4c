import { sanitizeStoredHtml } from '../stored/sanitizeStoredHtml.ts';
import { isBlank, keepBlanks } from './blanks.ts';
import { parseInert, textsIn, toHtml } from './parseInert.ts';

/** A block that Quill has no formats for. It is stored as it came; only its words can be changed, in place. */
export const KEPT = 'ql-kept';
export const WORDS = 'ql-kept-words';
/** A line that gives the caret a place beside kept blocks, and is stored only once it is used. */
export const GAP = 'ql-gap-open';

const NO_WORDS =
  'script, style, textarea, select, title, xmp, plaintext, iframe, noscript, noembed, noframes, svg, math';

/** The stored HTML of each block on screen, and the words that were drawn for it, by their number. */
const drawn = new WeakMap<Element, { source: string; words: Map<number, [Element, string]> }>();

export const isWords = ({ data, parentElement }: Text): boolean =>
  !isBlank(data) && !parentElement?.closest(NO_WORDS);

/** The runs of words in stored HTML, without the blanks around them; an empty cell has an empty one. */
function findWords(source: DocumentFragment): Text[] {
  for (const cell of source.querySelectorAll('td, th')) {
    if (isBlank(cell.textContent))
      (cell.querySelector('p') ?? cell).prepend(source.ownerDocument.createTextNode(''));
  }
  return textsIn(source)
    .filter(({ data, parentElement }) => (!data || !isBlank(data)) && !parentElement?.closest(NO_WORDS))
    .map((text) => {
      const words = text.splitText(/^[ \t\r\n]*/.exec(text.data)![0].length);
      words.splitText(words.data.search(/[^ \t\r\n][ \t\r\n]*$/) + 1);
      return words;
    });
}

const isCode = (words: Text) => Boolean(words.parentElement?.closest('pre'));

export function drawKept(block: HTMLElement, source: string): void {
  // Of all marks only an id comes through the cleaner, as an anchor. A random one is in no stored text.
  const mark = `${Math.random()}:`;
  const marked = parseInert(source);
  findWords(marked).forEach((words, number) => {
    const holder = marked.ownerDocument.createElement('span');
    holder.id = mark + number;
    holder.textContent = isCode(words) ? words.data : words.data.replaceAll(/[ \t\r\n]+/g, ' ');
    words.replaceWith(holder);
  });

  const shown = sanitizeStoredHtml(toHtml(marked));
  const words = new Map<number, [Element, string]>();
  for (const holder of shown.querySelectorAll<HTMLElement>(`[data-anchor^="${mark}"]`)) {
    words.set(Number(holder.dataset.anchor!.slice(mark.length)), [holder, holder.textContent]);
    holder.className = WORDS;
    holder.setAttribute('contenteditable', 'plaintext-only');
    holder.tabIndex = -1;
  }
  for (const link of shown.querySelectorAll('a[href]')) {
    link.setAttribute('tabindex', '-1');
    link.removeAttribute('vuzix-focus');
  }
  block.classList.add('stored-html');
  block.contentEditable = 'false';
  block.replaceChildren(shown);
  drawn.set(block, { source, words });
}

/** Browsers write a new line as a character or as a `br`, and leave one too many at the end. */
function readWords(holder: Element): string {
  const text = [...holder.childNodes]
    .map((node) => (node.nodeName === 'BR' ? '\n' : node.textContent))
    .join('');
  return text.replace(/\n$/, '');
}

function writeWords(words: Text, text: string): void {
  if (isCode(words)) return words.replaceWith(text);
  const [first = '', ...others] = text.replaceAll('\t', ' ').split('\n').map(keepBlanks);
  words.replaceWith(first, ...others.flatMap((line) => [words.ownerDocument.createElement('br'), line]));
}

/** The block's stored HTML, with the words as they are on screen now. */
export function sourceOf(block: Element): string {
  const { source, words } = drawn.get(block) ?? { source: '', words: [] };
  const changed = [...words].filter(([, [holder, before]]) => readWords(holder) !== before);
  if (changed.length === 0) return source;
  const edited = parseInert(source);
  const places = findWords(edited);
  for (const [number, [holder]] of changed) writeWords(places[number]!, readWords(holder));
  return toHtml(edited);
}

/** The block's stored HTML as nodes, and those of its words that come on screen. */
export function readShownWords(block: HTMLElement): { source: DocumentFragment; words: Text[] } {
  const html = sourceOf(block);
  // Typed lines are runs of their own, and get their numbers only now.
  drawKept(block, html);
  const source = parseInert(html);
  const places = findWords(source);
  return { source, words: [...drawn.get(block)!.words.keys()].map((number) => places[number]!) };
}

export const isInKeptWords = ({ target }: Event): boolean =>
  target instanceof Element && target.matches(`.${WORDS}`);

/** Whether a line has nothing but kept blocks and the text's ends beside it. */
export const isHemmedIn = (line: Element): boolean =>
  [line.previousElementSibling, line.nextElementSibling].every(
    (other) => !other || other.matches(`.${KEPT}`),
  );

export const isUnusedGap = (line: Element): boolean =>
  line.matches(`p.${GAP}`) && line.innerHTML === '<br>' && isHemmedIn(line);
