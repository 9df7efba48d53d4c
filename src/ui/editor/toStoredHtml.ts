const nbsp = '\u00a0';

/** Quill writes all lists as flat `ol`; the level stands in a class, the kind in an attribute. */
function nestLists(flat: Element): void {
  const open: Element[] = [];
  for (const item of [...flat.children]) {
    const level = Number(/ql-indent-(\d)/.exec(item.className)?.[1] ?? 0);
    const kind = item.getAttribute('data-list') === 'ordered' ? 'ol' : 'ul';
    open.length = Math.min(open.length, level + 1);
    if (open[level] && open[level].localName !== kind) open.length = level;
    while (open.length <= level) {
      const list = document.createElement(kind);
      const parent = open.at(-1);
      if (parent) (parent.lastElementChild ?? parent).append(list);
      else flat.before(list);
      open.push(list);
    }
    item.removeAttribute('data-list');
    item.classList.remove(`ql-indent-${level}`);
    if (!item.className) item.removeAttribute('class');
    open[level]!.append(item);
  }
  flat.remove();
}

function joinCodeLines(block: Element): void {
  const code = document.createElement('pre');
  // Browsers skip a line break that opens a `pre`.
  code.textContent = ['', ...[...block.children].map((line) => line.textContent), ''].join('\n');
  block.replaceWith(code);
}

/** Blanks in a row, and tabs, would shrink to one blank wherever the text is shown or read again. */
function keepBlanks(root: Element): void {
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (text.parentElement?.localName === 'pre') continue;
    const kept = text.data.replaceAll('\t', '    ').replaceAll(/ (?= )/g, nbsp);
    if (kept !== text.data) text.data = kept;
  }
}

/** The content of Quill's editing area as plain HTML, which any page can show and the editor reads back the same. */
export function toStoredHtml(area: Element): string {
  const copy = area.cloneNode(true) as Element;
  for (const helper of copy.querySelectorAll('.ql-ui, .ql-cursor')) helper.remove();
  copy.querySelectorAll('ol').forEach(nestLists);
  copy.querySelectorAll('.ql-code-block-container').forEach(joinCodeLines);
  for (const cell of copy.querySelectorAll('td[data-row]')) cell.removeAttribute('data-row');
  copy.normalize();
  keepBlanks(copy);
  return copy.innerHTML;
}
