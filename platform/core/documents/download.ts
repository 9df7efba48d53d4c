import type { Context } from 'hono';

const TYPES = { pdf: 'application/pdf', csv: 'text/csv; charset=utf-8' };

/** Browsers and proxies refuse an answer whose head is too long, and a title may be of any length. */
const LONGEST_NAME = 200;

/** Names a file in the head of an answer. What a name ends with tells its kind; half a character can't be written. */
export const nameInHead = (filename: string) =>
  `filename*=UTF-8''${encodeURIComponent(filename.slice(-LONGEST_NAME).replaceAll(/\p{Cs}/gu, '_'))}`;

/** Answers with a document that the browser saves as `name`, which may be of any script, and the kind's extension. */
export function sendDocument(c: Context, name: string, kind: keyof typeof TYPES, content: string | Buffer) {
  const filename = `${name.slice(0, LONGEST_NAME - 1 - kind.length).replace(/[^\p{L}\p{M}\p{N} ._-]+/gu, '_')}.${kind}`;
  const plain = filename.replace(/[^\w .-]/g, '_');
  return c.body(typeof content === 'string' ? content : new Uint8Array(content), 200, {
    'Content-Type': TYPES[kind],
    'Content-Disposition': `attachment; filename="${plain}"; ${nameInHead(filename)}`,
  });
}
