import { HTTPException } from 'hono/http-exception';

import type { ContentAnswer, ContentEntry } from '../../../src/protocol/contentManagement.ts';
import type { ApiFamily } from '../../core/api.ts';
import { openContents } from './table.ts';

/** The page stands at the clients' own address: what administrators write must not run there. */
const POLICY = [
  "default-src 'none'",
  'img-src https: data:',
  "style-src 'unsafe-inline'",
  "frame-ancestors 'self'",
  // A refresh tag or a form would lead the reader elsewhere. Pages that frame the text measure it, hence the origin.
  'sandbox allow-same-origin allow-popups allow-popups-to-escape-sandbox',
].join('; ');

const STYLE = [
  ':root{color-scheme:light dark}',
  'body{max-width:44rem;margin:1.5rem auto;padding:0 1rem;font:1rem/1.5 Roboto,Helvetica,Arial,sans-serif;overflow-wrap:anywhere}',
  'h1,h2{font-weight:500}h1{font-size:1.75rem}h2{font-size:1.25rem}',
].join('');

/** The entry in the reader's language, else in English. */
function entryFor(entries: ContentEntry[], accepted = ''): ContentEntry | undefined {
  const codes = accepted.split(',').map((tag) => tag.trim().slice(0, 2).toLowerCase());
  return [...codes, 'en']
    .map((code) => entries.find(({ language }) => language === code))
    .find((entry) => entry !== undefined);
}

/** Texts that administrators write for everybody, signed in or not. */
export const contentManagement: ApiFamily = (route, { records }) => {
  const contents = openContents(records);

  route('GET /api/contentmanagement/title/:title', (c): ContentAnswer => {
    const found = contents.get(c.req.param('title'));
    return found ? { success: true, data: { data: found.entries } } : { success: false, error: 'NotFound' };
  });

  route('GET /api/contentmanagement/title/:title/html', (c, { query }) => {
    const entries = contents.get(c.req.param('title'))?.entries ?? [];
    const entry = entryFor(entries, query.language ?? c.req.header('Accept-Language'));
    if (!entry) throw new HTTPException(404, { message: 'NotFound' });
    c.header('Content-Security-Policy', POLICY);
    return c.html(
      `<!doctype html><html lang="${entry.language}"><meta name="viewport" content="width=device-width"><style>${STYLE}</style><body>${entry.content || entry.defaultContent}`,
    );
  });

  // The help is one of these texts, too.
  route(
    'GET /api/helpsystem',
    (c) => new URL('/api/contentmanagement/title/help_system/html', c.req.url).href,
  );
};
