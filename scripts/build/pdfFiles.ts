import { readdirSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';

import type { Plugin } from 'vite';

const library = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'));

/** Character maps, fonts, decoders and colour profiles: the PDF page fetches those that a document needs. */
export function pdfFiles(): Plugin {
  return {
    name: 'pdf-files',
    apply: 'build',
    buildStart() {
      for (const folder of ['cmaps', 'iccs', 'standard_fonts', 'wasm']) {
        for (const name of readdirSync(join(library, folder))) {
          this.emitFile({
            type: 'asset',
            fileName: `components/3rdParty/pdfjs/${folder}/${name}`,
            source: readFileSync(join(library, folder, name)),
          });
        }
      }
    },
  };
}
