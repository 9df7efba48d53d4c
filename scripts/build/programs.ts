import { createHash } from 'node:crypto';
import { dirname, join } from 'node:path';

import { build, type Plugin } from 'vite';

const MARK = 'program:';

/**
 * `import path from 'program:./worker.ts'` gives a script that Node can start. A build packs it beside the rest; for
 * tests, which run from the source, it is built when they first ask for it.
 */
export function programs(): Plugin {
  return {
    name: 'programs',
    enforce: 'pre',
    resolveId: (id, importer = '') =>
      id.startsWith(MARK) ? `\0${MARK}${join(dirname(importer), id.slice(MARK.length))}` : undefined,
    resolveFileUrl: ({ relativePath }) => `new URL(${JSON.stringify(relativePath)}, import.meta.url)`,
    async load(id) {
      if (!id.startsWith(`\0${MARK}`)) return undefined;
      const source = id.slice(MARK.length + 1);
      const { mode, config } = this.environment;
      if (mode === 'build') {
        const file = this.emitFile({ type: 'chunk', id: source });
        return `import { fileURLToPath } from 'node:url';
          export default fileURLToPath(import.meta.ROLLUP_FILE_URL_${file});`;
      }
      const outDir = join(config.cacheDir, 'programs', createHash('sha256').update(source).digest('hex'));
      await build({
        configFile: false,
        publicDir: false,
        logLevel: 'warn',
        build: {
          ssr: source,
          outDir,
          // Another run of the tests may be using the folder.
          emptyOutDir: false,
          rolldownOptions: { output: { entryFileNames: 'program.mjs', chunkFileNames: '[name].mjs' } },
        },
      });
      return `export default ${JSON.stringify(join(outDir, 'program.mjs'))};`;
    },
  };
}
