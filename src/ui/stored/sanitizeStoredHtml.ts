import purifier from 'dompurify';

import { nestLists } from './nestLists.ts';
import { cleanStyle } from './storedStyles.ts';

const names = (...lines: string[]) => lines.join(' ').split(' ');

/** Any other tag gives way to its content. */
const ALLOWED_TAGS = names(
  'p div br hr h1 h2 h3 h4 h5 h6 blockquote pre address center figure figcaption details summary',
  'section article aside header footer ol ul li dl dt dd table caption colgroup col thead tbody tfoot tr th td',
  'a span b strong i em u s strike del ins mark small big sub sup code kbd samp tt var font q cite abbr dfn time',
  'bdi bdo ruby rt rp wbr img picture source video audio',
);

/** `style` stays: editors write colours with it. */
const ALLOWED_ATTR = names(
  'id name class style title lang dir href src srcset sizes media type alt width height controls loop muted',
  'align valign bgcolor border cellpadding cellspacing colspan rowspan span scope nowrap',
  'color face size start reversed value open datetime',
);

/** The classes that the editor writes, and the one of legal texts; any other could be one of the app's. */
const TEXT_CLASS = /^(?:ql-(?:align|indent|size|font|direction)-\w+|privacy-article)$/;

/** Nothing in it acts, and it loads nothing until it is put into a page. */
export function withoutActions(html: string): DocumentFragment {
  const safe = purifier.sanitize(html, {
    ALLOWED_TAGS,
    ALLOWED_ATTR,
    ALLOW_ARIA_ATTR: false,
    ALLOW_DATA_ATTR: false,
    // Web, mail and telephone, and addresses without a scheme; pictures may also carry their data.
    ALLOWED_URI_REGEXP: /^(?:https?:|mailto:|tel:|[^a-z]|[a-z+.-]+(?:[^a-z+.\-:]|$))/i,
    // This check would drop a section called "title" or "links"; no id reaches the page anyway.
    SANITIZE_DOM: false,
    RETURN_DOM_FRAGMENT: true,
  });
  return safe ?? new DocumentFragment();
}

function keepApart(element: HTMLElement): void {
  const anchor = element.id || element.getAttribute('name');
  if (anchor) element.dataset.anchor = anchor;
  element.removeAttribute('id');
  element.removeAttribute('name');

  element.className = [...element.classList].filter((name) => TEXT_CLASS.test(name)).join(' ');
  if (!element.className) element.removeAttribute('class');
  cleanStyle(element, (property) => !/^(?:--|animation|view-transition|anchor)/.test(property));
}

/** Stored HTML as it may stand in the app's page. Its ids become `data-anchor`, for links within the text. */
export function sanitizeStoredHtml(html: string): DocumentFragment {
  const text = withoutActions(html);
  text.querySelectorAll<HTMLElement>('*').forEach(keepApart);
  for (const list of text.querySelectorAll('ol, ul')) {
    if ([...list.children].some((item) => item.className.includes('ql-indent-'))) nestLists(list);
  }
  for (const picture of text.querySelectorAll('img')) picture.setAttribute('referrerpolicy', 'no-referrer');
  // A player cannot hide the referrer, so it asks for nothing until somebody presses it.
  for (const player of text.querySelectorAll('video, audio')) {
    player.setAttribute('preload', 'none');
    player.setAttribute('controls', '');
  }
  for (const link of text.querySelectorAll('a[href]')) {
    link.setAttribute('rel', 'noopener noreferrer');
    // In the same window it would take the app's page away.
    link.setAttribute('target', '_blank');
    link.setAttribute('vuzix-focus', 'true');
  }
  return text;
}
