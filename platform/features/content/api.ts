import type { LanguageContent } from '../../../src/protocol/contentManagement.ts';
import { ON_WHITE } from '../../../src/shared/texts/ownColours.ts';
import { pickText } from '../../../src/shared/texts/templates.ts';
import { languageOfTag, localeOf } from '../../../src/shared/texts/texts.ts';
import type { ApiFamily } from '../../core/api.ts';
import { found, isSecure, notFound } from '../../core/request.ts';
import { forReaders, writtenIn } from './ownTexts.ts';
import { openTemplates } from './table.ts';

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
  // Pasted texts bring black words and styles: these stay on white.
  `:root:not(:has(${ON_WHITE})){color-scheme:light dark}`,
  'body{max-width:44rem;margin:1.5rem auto;padding:0 1rem;font:1rem/1.5 Roboto,Helvetica,Arial,sans-serif;overflow-wrap:anywhere}',
  'h1,h2{font-weight:500}h1{font-size:1.75rem}h2{font-size:1.25rem}',
  'table{width:100%;border-collapse:collapse}td,th{padding:.5rem;border:1px solid}img{max-width:100%;background:#fff}',
  'table{overflow-wrap:break-word}',
].join('');

/** Browsers name a handful. */
const MOST_LANGUAGES = 20;

/** The first of the reader's languages that has a text, else English where there is one. */
export function languageFor(written: LanguageContent[], accepted = ''): string {
  const codes = accepted
    .split(/[,;]/, MOST_LANGUAGES)
    .map((tag) => tag.trim())
    .map((tag) => languageOfTag(tag) ?? tag);
  const isWritten = (code: string) => written.some(({ language }) => language === code);
  return [...codes, 'en'].find(isWritten) ?? written[0]?.language ?? 'en';
}

/** Texts that administrators write for everybody, signed in or not. */
export const contentManagement: ApiFamily = (route, { records }) => {
  const templates = openTemplates(records);

  route('GET /api/contentmanagement/tag/:tag', (c) => ({
    success: true as const,
    data: templates
      .all()
      .filter(({ tags }) => tags.includes(c.req.param('tag')))
      .map(forReaders),
  }));

  route('GET /api/contentmanagement/title/:title', (c) => {
    const [data] = templates.where('title', c.req.param('title'));
    return data
      ? { success: true as const, data: forReaders(data) }
      : { success: false as const, error: 'NotFound' };
  });

  route('GET /api/contentmanagement/title/:title/html', (c, { query }) => {
    const entries = writtenIn(found(templates.where('title', c.req.param('title'))[0]));
    const language = languageFor(entries, query.language ?? c.req.header('Accept-Language'));
    const text = pickText(entries, language);
    if (!text) throw notFound();
    c.header('Content-Security-Policy', POLICY);
    return c.html(
      `<!doctype html><html lang="${localeOf(language)}"><meta name="viewport" content="width=device-width"><style>${STYLE}</style><body dir="auto">${text}`,
    );
  });

  // The help is one of these texts, too.
  route('GET /api/helpsystem', (c) => {
    const page = new URL('/api/contentmanagement/title/help_system/html', c.req.url);
    if (isSecure(c)) page.protocol = 'https:';
    return page.href;
  });
};
