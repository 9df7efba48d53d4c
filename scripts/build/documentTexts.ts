import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';

import type { Plugin } from 'vite';

const NAME = 'document-texts';
const SOURCE = join(import.meta.dirname, '../../src');
/** What documents and news need of each app's tables. */
const USED = {
  shell:
    /^(dialog\.callhistory\.|directive\.chat\.messages$|feature\.title\.(call_history|conference)$|views\.notification\.service\.forwardingEnded)/,
  widgets: /^(pdfExport|training\.run\.checklist)\./,
};

const textsOf = (file: string) =>
  Object.fromEntries(
    Object.entries(USED).flatMap(([app, used]) => {
      const table: Record<string, string> = JSON.parse(
        readFileSync(join(SOURCE, app, 'texts', file), 'utf8'),
      );
      return Object.entries(table).filter(([key]) => used.test(key));
    }),
  );

/** Gives the platform, for its documents and news, the words of the screens that show them: by language, then by key. */
export const documentTexts = (): Plugin => ({
  name: NAME,
  resolveId: (id) => (id === NAME ? `\0${NAME}` : undefined),
  load(id) {
    if (id !== `\0${NAME}`) return undefined;
    const files = readdirSync(join(SOURCE, 'widgets/texts'));
    const tables = files.map((file) => [basename(file, '.json'), textsOf(file)]);
    return `export default ${JSON.stringify(Object.fromEntries(tables))};`;
  },
});
