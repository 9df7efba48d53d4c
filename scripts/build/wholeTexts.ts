import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

import type { Plugin } from 'vite';

/** The code of the first pages. People who see only these load only their texts. */
const firstCode = () =>
  [
    'main.ts',
    ...readdirSync('src/shell/features').map((feature) => `features/${feature}/plugin.ts`),
    // A new build on the server takes the later texts away.
    'core/update/newBuild.tsx',
    // What may speak while the start is under way.
    'components/continueAs.ts',
    'core/call/captureScreen.ts',
    'core/start/splashscreen.ts',
    'core/update/installUpdate.ts',
    'features/callHistory/offerNotes.ts',
    'features/chat/outbox.ts',
    'features/ringing/showRinging.ts',
    'features/devices/SelectMediaDevices.tsx',
    'features/embedded/WidgetsPage.tsx',
  ]
    .map((file) => `src/shell/${file}`)
    .filter(existsSync);

const read = (file: string): Record<string, string> => JSON.parse(readFileSync(file, 'utf8'));

/** A table with the English text wherever it has none of its own. */
const wholeTable = (file: string) => ({ ...read(join(dirname(file), 'en.json')), ...read(file) });

const IMPORT = /^(?:import|export)\s(?!type\s)(?:[\w\s{},*$]*?from\s)?'(\.[^']+)'/gm;
/** Matches text keys. If a key is put together, its beginning is known. */
const WORD = /['"`]([\w-]+(?:\.[\w-]+)+\.?)(\$\{|['"`])/g;

/** These files and all that can't run without them. */
function withImports(files: readonly string[]): string[] {
  const found = new Set(files);
  for (const file of found) {
    if (!/\.tsx?$/.test(file)) continue;
    for (const [, path = ''] of readFileSync(file, 'utf8').matchAll(IMPORT)) {
      const next = join(dirname(file), path);
      if (existsSync(next)) found.add(next);
    }
  }
  return [...found].filter((file) => /\.tsx?$/.test(file));
}

/** Tells of a key whether the code of these files names it. */
function namedIn(files: readonly string[]): (key: string) => boolean {
  const keys = new Set<string>();
  const beginnings = new Set<string>();
  for (const file of withImports(files)) {
    for (const [, word = '', end] of readFileSync(file, 'utf8').matchAll(WORD)) {
      (end === '${' ? beginnings : keys).add(word);
    }
  }
  return (key) => keys.has(key) || [...beginnings].some((beginning) => key.startsWith(beginning));
}

/**
 * Fills the gaps in the shell's text tables while it is built, so that a page needs one language only, and parts each
 * table in two: what the code of the first pages names, and all that comes later.
 */
export function wholeTexts(code = firstCode()): Plugin {
  let isFirst: ReturnType<typeof namedIn> | undefined;
  return {
    name: 'whole-texts',
    enforce: 'pre',
    buildStart: () => void (isFirst = undefined),
    load: {
      filter: { id: /\/src\/shell\/texts\/\w+\.json\?(?:first|later)$/ },
      handler(id) {
        const [file = '', part] = id.split('?');
        isFirst ??= namedIn(code);
        const texts = Object.entries(wholeTable(file)).filter(
          ([key]) => isFirst!(key) === (part === 'first'),
        );
        const table = JSON.stringify(Object.fromEntries(texts));
        // Browsers read a text faster than a script.
        return { code: `export default JSON.parse(${JSON.stringify(table)})`, moduleType: 'js' };
      },
    },
  };
}
