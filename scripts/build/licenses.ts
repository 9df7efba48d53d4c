import { readdirSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';

import type { Plugin } from 'vite';

const { resolve } = createRequire(import.meta.url);

const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

/** The folder of the package that a module belongs to. */
const packageOf = (module: string) => /^\0?(.*\/node_modules\/(?:@[^/]+\/)?[^/]+)\//.exec(module)?.[1];

function noticeOf(folder: string) {
  const { name, license }: { name: string; license?: string } = JSON.parse(
    readFileSync(join(folder, 'package.json'), 'utf8'),
  );
  const file = readdirSync(folder).find((entry) => /^licen[cs]e/i.test(entry));
  return { name, text: file ? readFileSync(join(folder, file), 'utf8').trim() : String(license) };
}

/** Ships the licence of every package that ends up in the pages. */
export function licenses(): Plugin {
  return {
    name: 'licenses',
    apply: 'build',
    generateBundle() {
      // No module imports the fonts.
      const fonts = ['material-icons', '@fontsource/roboto'].map((name) =>
        dirname(resolve(`${name}/package.json`)),
      );
      const folders = new Set(
        [...fonts, ...[...this.getModuleIds()].map(packageOf)].filter((folder) => folder !== undefined),
      );
      const notices = new Map([...folders].map(noticeOf).map(({ name, text }) => [name, text]));
      const sections = [...notices]
        .toSorted(([a], [b]) => a.localeCompare(b))
        .map(
          ([name, text], place) => `<h3>[${place + 1}] ${escaped(name)}</h3>\n<pre>${escaped(text)}</pre>`,
        );
      this.emitFile({
        type: 'asset',
        fileName: 'assets/licenses/licenses_generated',
        source: sections.join('\n<hr />\n'),
      });
    },
  };
}
