import { runnerImport } from 'vite';

/** The widgets' own drawings as files, too: style sheets take them from there. */
export function drawings() {
  return {
    name: 'drawings',
    apply: 'build',
    async buildStart() {
      const { module } = await runnerImport('./scripts/drawingFiles.ts');
      for (const [name, source] of module.drawingFiles) {
        this.emitFile({ type: 'asset', fileName: `widgets/static/assets/icons/${name}`, source });
      }
    },
  };
}
