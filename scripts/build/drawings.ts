import { runnerImport, type Plugin } from 'vite';

/** The widgets' own drawings as files, too: style sheets take them from there. */
export function drawings(): Plugin {
  return {
    name: 'drawings',
    apply: 'build',
    async buildStart() {
      const { module } = await runnerImport<typeof import('./drawingFiles.ts')>(
        './scripts/build/drawingFiles.ts',
      );
      for (const [name, source] of module.drawingFiles) {
        this.emitFile({ type: 'asset', fileName: `widgets/static/assets/icons/${name}`, source });
      }
    },
  };
}
