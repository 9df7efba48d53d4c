import type { Context } from 'hono';

const TYPES = { pdf: 'application/pdf', csv: 'text/csv; charset=utf-8' };

/** Browsers and proxies refuse an answer whose head is too long, and a title may be of any length. */
const LONGEST_NAME = 200;

/** Answers with a document that the browser saves as `name`, which may be of any script, and the kind's extension. */
export function sendDocument(c: Context, name: string, kind: keyof typeof TYPES, content: string | Buffer) {
  const filename = `${name.slice(0, LONGEST_NAME).replace(/[^\p{L}\p{M}\p{N} ._-]+/gu, '_')}.${kind}`;
  const plain = filename.replace(/[^\w .-]/g, '_');
  return c.body(typeof content === 'string' ? content : new Uint8Array(content), 200, {
    'Content-Type': TYPES[kind],
    'Content-Disposition': `attachment; filename="${plain}"; filename*=UTF-8''${encodeURIComponent(filename)}`,
  });
}
