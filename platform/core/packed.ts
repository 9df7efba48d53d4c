import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

import type { Context } from 'hono';

const pack = promisify(gzip);
/** Shorter ones travel in one or two packets anyway. */
const SHORTEST = 2000;
/** Higher ones cost a small server more than the line wins. */
const LEVEL = 3;

/** A caller may also name an encoding to refuse it. */
export const accepts = (c: Context, encoding: string): boolean =>
  (c.req.header('Accept-Encoding') ?? '').split(',').some((entry) => {
    const [name = '', weight = ''] = entry.split(';');
    return name.trim().toLowerCase() === encoding && !/^\s*q\s*=\s*0(\.0*)?\s*$/i.test(weight);
  });

/** Answers with a text, packed where the caller takes it so. */
export async function sendPacked(c: Context, text: string): Promise<Response> {
  if (text.length < SHORTEST) return c.body(text);
  c.header('Vary', 'Accept-Encoding', { append: true });
  if (!accepts(c, 'gzip')) return c.body(text);
  c.header('Content-Encoding', 'gzip');
  return c.body(await pack(text, { level: LEVEL }));
}
