import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';

import type { Plugin } from 'vite';

const NAME = 'document-texts';
const TABLES = join(import.meta.dirname, '../../src/widgets/texts');
const USED = /^(pdfExport|training\.run\.checklist)\./;

function textsOf(file: string) {
  const table: Record<string, string> = JSON.parse(readFileSync(join(TABLES, file), 'utf8'));
  return Object.fromEntries(Object.entries(table).filter(([key]) => USED.test(key)));
}

/** Gives the platform, for its documents, the words of the screens that offer them: by language, then by key. */
export const documentTexts = (): Plugin => ({
  name: NAME,
  resolveId: (id) => (id === NAME ? `\0${NAME}` : undefined),
  load(id) {
    if (id !== `\0${NAME}`) return undefined;
    const tables = readdirSync(TABLES).map((file) => [basename(file, '.json'), textsOf(file)]);
    return `export default ${JSON.stringify(Object.fromEntries(tables))};`;
  },
});
