import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

import type { Plugin } from 'vite';

const read = (file: string): Record<string, string> => JSON.parse(readFileSync(file, 'utf8'));

/** A table with the English text wherever it has none of its own. */
export const wholeTable = (file: string) => ({ ...read(join(dirname(file), 'en.json')), ...read(file) });

/** Fills the gaps in the shell's text tables while it is built, so that a page needs one table only. */
export function wholeTexts(): Plugin {
  return {
    name: 'whole-texts',
    enforce: 'pre',
    load: {
      filter: { id: /\/src\/shell\/texts\/(?!en\.)\w+\.json$/ },
      handler: (file) => JSON.stringify(wholeTable(file)),
    },
  };
}
