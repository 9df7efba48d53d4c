import { parseInert, toHtml } from '../../../../ui/editor/parseInert.ts';
import { withoutLeftover } from '../../editing/emptiedText.ts';

/** The frame that a template is edited in. Its policy lets nothing of the template run, send or embed anything. */
export const emptyPage = (server: string): string =>
  `<!doctype html><meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src data: https: ${server}; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'">` +
  '<style>body{margin:0;background:#fff;color:#2a2a2a;font:16px/1.5 Roboto,Helvetica,Arial,sans-serif}' +
  'body>div{box-sizing:border-box;min-height:100vh;padding:16px;outline:0;overflow-wrap:anywhere}' +
  'table{border-collapse:collapse;overflow-wrap:break-word}td,th{padding:4px 8px;border:1px solid #999}img{max-width:100%}</style><body dir="auto"><div></div>';

/** What stands around the body of a whole page would not survive the browser's parser: it is kept as text. */
export function splitPage(text: string): { before: string; body: string; after: string } {
  const [before = ''] =
    /^[^]*?<body\b[^>]*>/i.exec(text) ?? /^(?:\s*<!doctype[^>]*>)?(?:\s*<html\b[^>]*>)?/i.exec(text) ?? [];
  const rest = text.slice(before.length);
  const end = rest.search(/<\/(?:body|html)\s*>/i);
  return end < 0
    ? { before, body: rest, after: '' }
    : { before, body: rest.slice(0, end), after: rest.slice(end) };
}

/** No policy stops a refresh, which would lead the frame to a page that has none. */
const [REFRESH, PARKED] = ['http-equiv', 'data-parked-http-equiv'];

function rename(root: ParentNode, from: string, to: string): void {
  for (const element of root.querySelectorAll(`meta[${from}]`)) {
    element.setAttribute(to, element.getAttribute(from) ?? '');
    element.removeAttribute(from);
  }
}

/** Browsers put a text that is pasted over everything into the first block that was there, mostly a heading. */
function makeRoomForPaste(page: Document, area: HTMLElement): void {
  const selection = page.getSelection();
  if (!selection || selection.isCollapsed) return;
  const selected = selection.getRangeAt(0).cloneContents().textContent.trim();
  if (selected !== area.textContent.trim()) return;
  page.execCommand('delete');
  page.execCommand('formatBlock', false, 'p');
}

/** Lets the user edit `text` in the empty page. Returns the area, and the way to read the whole text again. */
export function edit(page: Document, text: string) {
  const { before, body, after } = splitPage(text);
  const area = page.querySelector('div')!;
  // Browsers put the first words of an empty text into no paragraph: readers would see them stick to the next one.
  const content = parseInert(withoutLeftover(body) || '<p><br></p>');
  rename(content, REFRESH, PARKED);
  page.head.append(...parseInert(before).querySelectorAll('style'));
  area.replaceChildren(content);
  area.contentEditable = 'true';
  page.execCommand('defaultParagraphSeparator', false, 'p');
  area.addEventListener('paste', ({ clipboardData }) => {
    if (clipboardData?.getData('text/plain').trim()) makeRoomForPaste(page, area);
  });
  page.addEventListener('click', (click) => click.preventDefault());

  function read(): string {
    const edited = parseInert(area.innerHTML);
    rename(edited, PARKED, REFRESH);
    return before + withoutLeftover(toHtml(edited)) + after;
  }
  return { area, read };
}
