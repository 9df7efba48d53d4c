import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';

import type { Plugin } from 'vite';

/**
 * Leaves the former build's scripts and styles beside the new ones. A page that is open, perhaps in a call, loads its
 * next dialog from the build that it came with; the names change with the content, so none is in the way.
 */
export function formerFiles(): Plugin {
  let folder = '';
  let list = '';
  /** The names of each build's files, the latest first. */
  let builds: string[][] = [];
  let contents = new Map<string, Buffer>();
  return {
    name: 'former-files',
    // The phone apps ship the files of one build.
    apply: (_, { command, mode }) => command === 'build' && mode !== 'phone',
    configResolved({ root, build }) {
      folder = resolve(root, build.outDir);
      list = `${folder}.files.json`;
    },
    // This reads the list before the folder is emptied.
    buildStart() {
      builds = existsSync(list) ? JSON.parse(readFileSync(list, 'utf8')) : [];
      const names = builds.flat().filter((name) => existsSync(join(folder, name)));
      contents = new Map(names.map((name) => [name, readFileSync(join(folder, name))]));
    },
    writeBundle(_, bundle) {
      const names = Object.keys(bundle).filter((name) => /^assets\/[^/]*\.(js|css)$/.test(name));
      // To build the same again makes no former build.
      const former = builds.find((build) => build.some((name) => !bundle[name])) ?? [];
      for (const name of former) {
        const content = contents.get(name);
        if (content && !bundle[name]) writeFileSync(join(folder, name), content);
      }
      writeFileSync(list, JSON.stringify([names, former]));
    },
  };
}
