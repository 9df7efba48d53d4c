import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join, sep } from 'node:path';

import type { Plugin, Rolldown } from 'vite';

/** Every file that the page may ever load, by the name that the build gave it. */
function filesOf(page: string, bundle: Rolldown.OutputBundle) {
  const files = new Set<string>();
  const add = (name: string) => {
    const file = bundle[name];
    if (!file || files.has(name)) return;
    files.add(name);
    if (file.type !== 'chunk') return;
    const { importedCss = [], importedAssets = [] } = file.viteMetadata ?? {};
    for (const next of [...file.imports, ...file.dynamicImports, ...importedCss, ...importedAssets])
      add(next);
  };
  const entry = Object.values(bundle).find(
    (file) => file.type === 'chunk' && file.isEntry && file.facadeModuleId?.endsWith(page),
  );
  if (!entry) throw new Error(`The build has no page ${page}`);
  add(entry.fileName);
  // The page itself names the fonts.
  for (const name of Object.keys(bundle)) if (/^assets\/.*\.woff2$/.test(name)) add(name);
  return [...files].map((name) => `/${name}`);
}

/** The pictures and other files that ship as they are, by address. Their names don't tell their content. */
function shippedFiles(publicDir: string): [string, Buffer][] {
  return ['widgets', 'static'].flatMap((folder) =>
    readdirSync(join(publicDir, folder), { recursive: true, encoding: 'utf8' })
      .filter((name) => /\.\w+$/.test(name))
      .toSorted()
      .map((name): [string, Buffer] => [
        `/${folder}/${name.replaceAll(sep, '/')}`,
        readFileSync(join(publicDir, folder, name)),
      ]),
  );
}

/** Gives the widgets app the worker that keeps its files at hand, with the list of this build. */
export function offlineCache(source = 'src/widgets/app/server/serviceWorker.js'): Plugin {
  return {
    name: 'offline-cache',
    // The phone apps ship the files themselves.
    apply: (_, { command, mode }) => command === 'build' && mode !== 'phone',
    generateBundle: {
      // This runs after chunks that held nothing but styles are gone: one missing file would end the worker's
      // installation.
      order: 'post',
      handler(_, bundle) {
        const made = Object.values(bundle).filter((file) => file.type === 'asset');
        const revised = [
          ...made
            .filter(({ fileName }) => fileName.startsWith('widgets/'))
            .map(({ fileName, source }) => [`/${fileName}`, source] as const),
          ...shippedFiles(this.environment.config.publicDir),
        ];
        const files = JSON.stringify([
          ...filesOf('/widgets/index.html', bundle),
          ...revised.map(([address]) => address),
        ]);
        const hash = createHash('sha256').update(files);
        for (const [, content] of revised) hash.update(content);
        const build = hash.digest('hex').slice(0, 8);
        this.emitFile({
          type: 'asset',
          fileName: 'static/pwa/service-worker.js',
          source: `const build = '${build}';\nconst files = ${files};\n${readFileSync(source, 'utf8')}`,
        });
      },
    },
  };
}
