import { build } from 'vite';

/** A module as a script for `page.evaluate`, which leaves its exports in the global `name`. */
export async function bundle(entry: string, name: string) {
  const built = await build({
    configFile: false,
    publicDir: false,
    logLevel: 'error',
    build: { write: false, lib: { entry, formats: ['iife'], name } },
  });
  const [first] = [built].flat();
  if (!first || !('output' in first)) throw new Error(`${entry} was not built.`);
  return first.output[0].code;
}
