import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

import type { Plugin } from 'vite';

/** The code of the first pages. People who see only these load only their texts. */
const firstCode = () =>
  [
    'main.ts',
    ...readdirSync('src/shell/features').map((feature) => `features/${feature}/plugin.ts`),
    // It tells of a new build on the server, with which the later texts are gone.
    'core/update/newBuild.tsx',
    // These may show a text while the client is still starting.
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

interface Tree {
  [part: string]: string | Tree;
}

/** Groups the texts by the parts of their keys, which makes a file an eighth smaller than if each key stood there whole. */
function treeOf(table: Record<string, string>): Tree {
  const tree: Tree = {};
  // Sorted, "a.b" comes before "a.b.c". That stands beside it, since a text can't hold another.
  for (const key of Object.keys(table).toSorted()) {
    let branch = tree;
    let rest = key;
    for (let end = rest.indexOf('.'); end > 0; end = rest.indexOf('.')) {
      const next = (branch[rest.slice(0, end)] ??= {});
      if (typeof next === 'string') break;
      branch = next;
      rest = rest.slice(end + 1);
    }
    branch[rest] = table[key]!;
  }
  return tree;
}

/** A script that exports the table. It holds the table as JSON, which browsers read faster than a script. */
const scriptOf = (table: Record<string, string>) => `const table = {};
function add(branch, start) {
  for (const part in branch) {
    const next = branch[part];
    if (typeof next === 'string') table[start + part] = next;
    else add(next, start + part + '.');
  }
}
add(JSON.parse(${JSON.stringify(JSON.stringify(treeOf(table)))}), '');
export default table;`;

/**
 * Makes scripts of the text tables while the pages are built. It fills the gaps in the shell's tables, so that a page
 * needs one language only, and parts each of them in two: what the code of the first pages names, and all that comes
 * later.
 */
export function wholeTexts(code = firstCode()): Plugin {
  let isFirst: ReturnType<typeof namedIn> | undefined;
  return {
    name: 'whole-texts',
    enforce: 'pre',
    buildStart: () => void (isFirst = undefined),
    load: {
      filter: { id: /\/src\/(?:shell\/texts\/\w+\.json\?(?:first|later)|widgets\/texts\/\w+\.json)$/ },
      handler(id) {
        const [file = '', part] = id.split('?');
        if (!part) return { code: scriptOf(read(file)), moduleType: 'js' };
        isFirst ??= namedIn(code);
        const texts = Object.entries(wholeTable(file)).filter(
          ([key]) => isFirst!(key) === (part === 'first'),
        );
        return { code: scriptOf(Object.fromEntries(texts)), moduleType: 'js' };
      },
    },
  };
}
