import { readFile, stat } from 'node:fs/promises';
import { join, normalize } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

import { Hono, type Context } from 'hono';
import { getMimeType } from 'hono/utils/mime';

import { accepts } from './packed.ts';
import { digest } from './people/secrets.ts';

type Encoding = 'br' | 'gzip' | 'identity';

interface Page {
  version: string;
  etag: string;
  type: string;
  bodies: Partial<Record<Encoding, Promise<Buffer>>>;
}

/** The tighter packing saves a twelfth, but would keep the first who asks for a large file waiting. */
const qualityFor = ({ length }: Buffer) => (length < 300_000 ? 11 : 9);

const compress: Record<Encoding, (body: Buffer) => Promise<Buffer>> = {
  br: (body) =>
    promisify(brotliCompress)(body, {
      params: { [constants.BROTLI_PARAM_QUALITY]: qualityFor(body) },
    }) as Promise<Buffer>,
  gzip: promisify<Buffer, Buffer>(gzip),
  identity: async (body) => body,
};

const isCompressible = (type: string) => /^text\/|json|javascript|svg|wasm|font\/ttf/.test(type);
/** The build names every file of this folder itself after its content. The hash may look like a word. */
const hasHashInName = (path: string) => /^\/assets\/[^/]+-[\w-]{8}\.\w+$/.test(path);
function decoded(path: string) {
  try {
    return decodeURIComponent(path);
  } catch {
    return undefined;
  }
}
const isFileName = (path: string) => /\.\w+$/.test(path);

/**
 * The built pages of both applications; every address without a file's name opens its application.
 * `ownNumber` tells the numeric name by which this machine reaches the platform.
 */
export function createPages(folder: string, ownNumber: () => string) {
  const known = new Map<string, Page>();

  async function find(path: string): Promise<Page | undefined> {
    const file = join(folder, normalize(`/${path}`));
    const found = await stat(file).catch(() => undefined);
    if (!found?.isFile()) return undefined;
    const version = `${found.mtimeMs}-${found.size}`;
    const page = known.get(file);
    if (page?.version === version) return page;
    const body = await readFile(file);
    const type = getMimeType(file) ?? 'application/octet-stream';
    const etag = `"${digest(body)}"`;
    const fresh: Page = { version, etag, type, bodies: { identity: Promise.resolve(body) } };
    known.set(file, fresh);
    return fresh;
  }

  function encodingFor(c: Context, type: string): Encoding {
    if (!isCompressible(type)) return 'identity';
    if (accepts(c, 'br')) return 'br';
    return accepts(c, 'gzip') ? 'gzip' : 'identity';
  }

  const pages = new Hono();

  // Installations put their own styles here.
  pages.get('/assets/css/custom-react.css', (c) => {
    c.header('Content-Type', 'text/css; charset=utf-8');
    return c.body('');
  });

  pages.get('*', async (c) => {
    const path = decoded(c.req.path);
    if (path === undefined) return c.text('Bad request', 400);
    const start = /^\/widgets(\/|$)/.test(path) ? '/widgets/index.html' : '/index.html';
    const page = (await find(path)) ?? (isFileName(path) ? undefined : await find(start));
    if (!page) return c.text('Not found', 404);

    // A client whose server is called "localhost" shows a sample in place of every PDF.
    const address = new URL(c.req.url);
    if (address.hostname === 'localhost' && page.type.startsWith('text/html')) {
      address.hostname = ownNumber();
      return c.redirect(address, 307);
    }

    // The worker that keeps the widgets app's files lies outside of the pages that it serves.
    if (path.startsWith('/static/pwa/')) c.header('Service-Worker-Allowed', '/widgets/');
    c.header('ETag', page.etag);
    c.header('Vary', 'Accept-Encoding');
    c.header('Cache-Control', hasHashInName(path) ? 'public, max-age=31536000, immutable' : 'no-cache');
    if (c.req.header('If-None-Match')?.includes(page.etag)) return c.body(null, 304);

    const encoding = encodingFor(c, page.type);
    page.bodies[encoding] ??= page.bodies.identity!.then(compress[encoding]);
    c.header('Content-Type', page.type);
    if (encoding !== 'identity') c.header('Content-Encoding', encoding);
    // The body isn't copied: each caller who doesn't read would keep a copy in memory.
    return c.body((await page.bodies[encoding]) as Buffer<ArrayBuffer>);
  });

  return pages;
}
