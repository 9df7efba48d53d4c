/** HTML as nodes that neither run nor load anything. */
export function parseInert(html: string): DocumentFragment {
  const template = document.createElement('template');
  template.innerHTML = html;
  return template.content;
}

export function toHtml(...nodes: Node[]): string {
  const template = document.createElement('template');
  template.content.append(...nodes.map((node) => node.cloneNode(true)));
  // Browsers skip a line break that opens a `pre`, and don't write it back.
  for (const code of template.content.querySelectorAll('pre')) {
    if (code.firstChild instanceof Text && code.textContent.startsWith('\n')) code.prepend('\n');
  }
  return template.innerHTML;
}

export function textsIn(root: Node): Text[] {
  return [...root.childNodes].flatMap((node) => (node instanceof Text ? node : textsIn(node)));
}
