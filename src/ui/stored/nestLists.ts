/** The editor's lists are flat: the level of an item stands in a class, its kind in an attribute or in the list. */
export function nestLists(flat: Element): void {
  const open: Element[] = [];
  for (const item of [...flat.children]) {
    const level = Number(/ql-indent-(\d)/.exec(item.className)?.[1] ?? 0);
    const mark = item.getAttribute('data-list');
    const kind = mark && mark !== 'ordered' ? 'ul' : flat.localName;
    open.length = Math.min(open.length, level + 1);
    if (open[level] && open[level].localName !== kind) open.length = level;
    while (open.length <= level) {
      const list = flat.ownerDocument.createElement(kind);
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
