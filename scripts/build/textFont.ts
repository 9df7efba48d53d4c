import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

import type { Plugin } from 'vite';

import { fontFileName, rootFor } from './fontFiles.ts';

const require = createRequire(import.meta.url);

const WEIGHTS = [300, 400, 500, 700];
/** The scripts of the client's languages that the font has. Where two hold a letter, the later one is fetched. */
const SCRIPTS = ['cyrillic', 'vietnamese', 'latin-ext', 'latin'];

const ranges: Record<string, string> = require('@fontsource/roboto/unicode.json');

const faces = WEIGHTS.flatMap((weight) =>
  SCRIPTS.map((script) => {
    const source = `@fontsource/roboto/files/roboto-${script}-${weight}-normal.woff2`;
    const font = readFileSync(require.resolve(source));
    return { weight, script, source, font, fileName: fontFileName(`roboto-${script}-${weight}`, font) };
  }),
);

/** Gives every page Roboto. A browser fetches a file when it first draws one of its letters, and waits for none. */
export function textFont(): Plugin {
  let base = '/';
  let isBuild = false;
  return {
    name: 'text-font',
    configResolved(config) {
      base = config.base;
      isBuild = config.command === 'build';
    },
    buildStart() {
      if (!isBuild) return;
      for (const { fileName, font } of faces) this.emitFile({ type: 'asset', fileName, source: font });
    },
    transformIndexHtml(_, { path }) {
      const rules = faces.map(({ weight, script, source, fileName }) => {
        const address = isBuild ? rootFor(path, base) + fileName : `/node_modules/${source}`;
        return `@font-face{font-family:Roboto;font-weight:${weight};font-display:swap;src:url(${address}) format('woff2');unicode-range:${ranges[script]}}`;
      });
      return [{ tag: 'style', children: rules.join(''), injectTo: 'head' }];
    },
  };
}
