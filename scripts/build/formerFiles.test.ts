/*
 * Builds a tiny page several times into one folder and checks which versions of its script lie
 * there afterwards. Vite empties that folder before each build, so an older script is there only
 * if the plugin has written it back.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { build, type Plugin } from 'vite';
import { expect, onTestFinished, test } from 'vitest';

import { formerFiles } from './formerFiles.ts';

test('a build keeps the files of the one before, and of no other', async () => {
  const root = mkdtempSync(join(tmpdir(), 'builds-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  writeFileSync(join(root, 'index.html'), '<script type="module" src="./start.js"></script>');
  const assets = join(root, 'dist/assets');

  /** The first build has an installation's own style sheet, whose name never changes. */
  const withStyles = (version: string): Plugin => ({
    name: 'own-styles',
    generateBundle() {
      // The sheet lies one folder deeper than the names that the plugin lists, so it never counts
      // as a file of a former build.
      if (version !== '1') return;
      this.emitFile({ type: 'asset', fileName: 'assets/css/custom.css', source: 'body { color: red }' });
    },
  });

  async function filesAfter(version: string) {
    writeFileSync(join(root, 'start.js'), `document.title = 'version ${version}'`);
    await build({
      root,
      configFile: false,
      logLevel: 'error',
      plugins: [withStyles(version), formerFiles()],
    });
    const scripts = readdirSync(assets).filter((name) => name.endsWith('.js'));
    const files = scripts.map((name) => readFileSync(join(assets, name), 'utf8'));
    // File names carry a hash, so the version is read from the text.
    return files.map((text) => /version (\d)/.exec(text)?.[1]).toSorted();
  }
  expect(await filesAfter('1')).toEqual(['1']);
  expect(await filesAfter('2')).toEqual(['1', '2']);
  // The same build again must not push out version 1; only version 3 does.
  expect(await filesAfter('2')).toEqual(['1', '2']);
  expect(await filesAfter('3')).toEqual(['2', '3']);
});
