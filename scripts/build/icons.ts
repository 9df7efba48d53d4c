import { readdirSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';

import subsetFont from 'subset-font';
import type { Plugin } from 'vite';

import { fontFileName, rootFor } from './fontFiles.ts';

const { resolve } = createRequire(import.meta.url);

/** Every word of the source that stands alone in quotes or between tags, with or without an icon set before it. */
function wordsOf(folders: string[]) {
  const words = new Set<string>();
  const files = folders.flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((file) => join(folder, file)),
  );
  for (const file of files) {
    if (!/\.tsx?$/.test(file) || file.includes('.test.')) continue;
    const source = readFileSync(file, 'utf8');
    for (const [, word = ''] of source.matchAll(/(?<=['"`>])(?:[a-z]+:)?([a-z0-9_]+)(?=['"`<])/g))
      words.add(word);
  }
  return words;
}

/** The icon font with the symbols that the source names, and nothing else. */
async function cutFont(folders: string[]) {
  const table = readFileSync(resolve('material-icons/css/_codepoints.scss'), 'utf8');
  const used = wordsOf(folders);
  const symbols = [...table.matchAll(/"(\w+)": (\w+)/g)]
    .filter(([, name = '']) => used.has(name))
    .map(([, , code = '']) => String.fromCodePoint(Number.parseInt(code, 16)));
  const font = readFileSync(resolve('material-icons/iconfont/material-icons.woff2'));
  // The letters spell the names that the font turns into symbols.
  const text = 'abcdefghijklmnopqrstuvwxyz0123456789_' + symbols.join('');
  return subsetFont(font, text, { targetFormat: 'woff2', noLayoutClosure: true });
}

/** Gives every page the icon font, cut to the icons in use. */
export function icons(folders = ['src']): Plugin {
  let base = '/';
  let fileName = '';
  return {
    name: 'icons',
    apply: 'build',
    configResolved(config) {
      base = config.base;
    },
    async buildStart() {
      const font = await cutFont(folders);
      fileName = fontFileName('icons', font);
      this.emitFile({ type: 'asset', fileName, source: font });
    },
    transformIndexHtml(_, { path }) {
      const address = rootFor(path, base) + fileName;
      // Asked for at once, the font would keep the shell's scripts waiting: they ask for it as they start.
      const rel = path === '/index.html' ? 'later' : 'preload';
      const face = `@font-face{font-family:'Material Icons';font-display:block;src:url(${address}) format('woff2')}`;
      return [
        {
          tag: 'link',
          attrs: { rel, as: 'font', type: 'font/woff2', href: address, crossorigin: true },
          injectTo: 'head',
        },
        { tag: 'style', children: face, injectTo: 'head' },
      ];
    },
  };
}
