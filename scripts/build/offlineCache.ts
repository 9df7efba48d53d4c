import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';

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

/** Gives the widgets app the worker that keeps its files at hand, with the list of this build. */
export function offlineCache(source = 'src/widgets/app/serviceWorker.js'): Plugin {
  return {
    name: 'offline-cache',
    // The phone apps ship the files themselves.
    apply: (_, { command, mode }) => command === 'build' && mode !== 'phone',
    generateBundle: {
      // After chunks that held nothing but styles are gone: one missing file would end the worker's installation.
      order: 'post',
      handler(_, bundle) {
        const files = JSON.stringify(filesOf('/widgets/index.html', bundle));
        const build = createHash('sha256').update(files).digest('hex').slice(0, 8);
        this.emitFile({
          type: 'asset',
          fileName: 'static/pwa/service-worker.js',
          source: `const build = '${build}';\nconst files = ${files};\n${readFileSync(source, 'utf8')}`,
        });
      },
    },
  };
}
