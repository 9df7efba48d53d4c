import { Delta, type default as Quill } from 'quill';

import { withoutActions } from '../stored/sanitizeStoredHtml.ts';
import { isBlank } from './blanks.ts';
import { isEditable } from './isEditable.ts';
import { KEPT } from './keptBlock.ts';
import { parseInert, textsIn, toHtml } from './parseInert.ts';

const BLOCKS =
  'p, div, h1, h2, h3, h4, h5, h6, blockquote, pre, ol, ul, dl, table, hr, figure, details, address, center, section, article, aside, header, footer';

/** Blanks that mean something, which Quill would make plain ones: wide, narrow, and one that joins two words. */
const SPECIAL_BLANK = /[^\S \t\r\n\u00a0]|\S\u00a0(?=\S)/;

const pasted = (html: string) => new Delta().insert({ kept: toHtml(withoutActions(html)) });

/** What Quill's reader of HTML does otherwise, for pasted texts too. */
export const matchers = [
  ['[data-blank]', (mark: HTMLElement) => new Delta().insert(mark.dataset.blank ?? '')],
  ['table, hr', (block: Element) => pasted(block.outerHTML)],
  [`.${KEPT}`, (block: Element) => pasted(block.innerHTML)],
];

function markSpecialBlanks(text: Text): void {
  for (let rest = text, found; (found = SPECIAL_BLANK.exec(rest.data));) {
    const blank = rest.splitText(found.index + found[0].length - 1);
    rest = blank.splitText(1);
    const mark = text.ownerDocument.createElement('span');
    mark.dataset.blank = blank.data;
    blank.replaceWith(mark);
  }
}

/** Blanks in a row show as one, and none at a line's ends; Quill misses those that a format's edge hides. */
function dropUnseenBlanks(block: DocumentFragment): void {
  let last: Text | 'picture' | undefined;
  const endLine = () => {
    if (last instanceof Text) last.data = last.data.replace(/ $/, '');
    last = undefined;
  };
  const visit = (node: Node) => {
    if (node instanceof Text) {
      const isAfterBlank = !last || (last instanceof Text && last.data.endsWith(' '));
      node.data = node.data.replaceAll(/[ \t\r\n]+/g, (_, place) => (place === 0 && isAfterBlank ? '' : ' '));
      if (node.data) last = node;
    } else if (node.nodeName === 'IMG') last = 'picture';
    const isLine = node instanceof Element && node.matches(`${BLOCKS}, li, br`);
    if (isLine) endLine();
    node.childNodes.forEach(visit);
    if (isLine) endLine();
  };
  visit(block);
}

/** The blocks of a text, each with its HTML; what stands loose between them counts as a paragraph. */
function blocksOf(text: DocumentFragment): [block: HTMLElement, source: string][] {
  const runs: (HTMLElement | ChildNode[])[] = [];
  for (const node of text.childNodes) {
    const run = runs.at(-1);
    if (node instanceof HTMLElement && node.matches(BLOCKS)) runs.push(node);
    else if (Array.isArray(run)) run.push(node);
    else runs.push([node]);
  }
  return runs.map((run) => {
    if (!Array.isArray(run)) return [run, toHtml(run)];
    const paragraph = text.ownerDocument.createElement('p');
    paragraph.append(...run.map((node) => node.cloneNode(true)));
    return [paragraph, toHtml(...run)];
  });
}

function readLines(block: HTMLElement, quill: Quill): Delta {
  // An empty block takes no room where the text is shown, so it gets no line.
  if (isBlank(block.textContent) && !block.querySelector('br, img') && !block.matches('pre'))
    return new Delta();
  const copy = parseInert(toHtml(block));
  if (!block.matches('pre')) {
    dropUnseenBlanks(copy);
    textsIn(copy).forEach(markSpecialBlanks);
  }
  // Quill drops the end of the last line, and with it an empty line: it gets one more to drop.
  const lines = quill.clipboard.convert({ html: `${toHtml(copy)}<p>.</p>` });
  return lines.slice(0, lines.length() - 1);
}

/** A stored text as Quill's content: lines where it can edit them, kept blocks where it would lose something. */
export function fromStoredHtml(html: string, quill: Quill): Delta {
  const content = new Delta();
  let lastLines: Element | undefined;
  const openGap = () => lastLines ?? content.insert('\n', { gap: 'open' });

  for (const [block, source] of blocksOf(parseInert(html))) {
    if (isEditable(block, lastLines)) {
      const { ops } = readLines(block, quill);
      for (const op of ops) content.push(op);
      if (ops.length > 0) lastLines = block;
    } else {
      openGap();
      content.insert({ kept: source });
      lastLines = undefined;
    }
  }
  if (content.length() > 0) openGap();
  return content;
}
