import { cp, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';

const TEXT = /\.(js|css|html)$/;

/** A copy of the built pages, for a platform that gets a new build while people use it. */
export async function copyOfPages() {
  const folder = await mkdtemp(join(tmpdir(), 'pages-'));
  const pages = process.env.BUILT_PAGES ?? 'dist/pages';
  await cp(pages, folder, { recursive: true });
  return {
    folder,
    /** All scripts and styles get other names, and the former ones are gone, as where a server keeps none. */
    async replace() {
      const assets = join(folder, 'assets');
      const names = new Set((await readdir(assets)).filter((name) => /\.(js|css)$/.test(name)));
      const all = await readdir(folder, { recursive: true });
      for (const file of all.filter((name) => TEXT.test(name))) {
        const text = await readFile(join(folder, file), 'utf8');
        const next = text.replace(/[\w.-]+\.(?:js|css)\b/g, (name) =>
          names.has(name) ? `next-${name}` : name,
        );
        // No file ever changes under its name: a page of the former build must not get half of the new one.
        const name = dirname(file) === 'assets' && names.has(basename(file)) ? `next-${basename(file)}` : '';
        await writeFile(name ? join(assets, name) : join(folder, file), next);
      }
      for (const name of names) await rm(join(assets, name));
    },
    remove: () => rm(folder, { recursive: true, force: true }),
  };
}
