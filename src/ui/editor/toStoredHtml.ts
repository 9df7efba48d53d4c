import { nestLists } from '../stored/nestLists.ts';
import { keepBlanks } from './blanks.ts';
import { GAP, isUnusedGap, KEPT, sourceOf } from './keptBlock.ts';
import { parseInert, textsIn } from './parseInert.ts';

function joinCodeLines(block: Element): void {
  const code = block.ownerDocument.createElement('pre');
  // Browsers skip a line break that opens a `pre`.
  code.textContent = ['', ...[...block.children].map((line) => line.textContent), ''].join('\n');
  block.replaceWith(code);
}

function keepBlanksOf(line: Element): void {
  const texts = textsIn(line);
  // Blanks in a row may stand in several formats, so the line is taken as a whole.
  for (const text of texts) text.data = text.data.replaceAll('\t', '    ');
  let rest = keepBlanks(line.textContent);
  for (const text of texts) [text.data, rest] = [rest.slice(0, text.length), rest.slice(text.length)];
}

function dropGaps(copy: Element): void {
  for (const gap of copy.querySelectorAll(`.${GAP}`)) {
    if (isUnusedGap(gap)) gap.remove();
    gap.classList.remove(GAP);
    if (!gap.className) gap.removeAttribute('class');
  }
}

/** The content of Quill's editing area as plain HTML, which any page can show and the editor reads back the same. */
export function toStoredHtml(area: Element): string {
  const copy = parseInert('').ownerDocument.importNode(area, true);
  for (const block of copy.querySelectorAll(`.${KEPT}`)) block.replaceChildren();
  for (const helper of copy.querySelectorAll('.ql-ui, .ql-cursor')) helper.remove();
  for (const picture of copy.querySelectorAll('img')) picture.removeAttribute('referrerpolicy');
  dropGaps(copy);
  copy.querySelectorAll('p, li, blockquote, h1, h2, h3, h4, h5, h6').forEach(keepBlanksOf);
  copy.querySelectorAll('ol').forEach(nestLists);
  copy.querySelectorAll('.ql-code-block-container').forEach(joinCodeLines);

  const kept = [...area.querySelectorAll(`.${KEPT}`)].map(sourceOf);
  return [...copy.children]
    .map((block) => (block.matches(`.${KEPT}`) ? kept.shift() : block.outerHTML))
    .join('');
}
