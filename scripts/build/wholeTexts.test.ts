import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { runnerImport } from 'vite';
import { expect, it } from 'vitest';

import { wholeTexts } from './wholeTexts.ts';

it('gives a language the English texts that it lacks', async ({ onTestFinished }) => {
  const root = mkdtempSync(join(tmpdir(), 'texts-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const folder = join(root, 'src/shell/texts');
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'en.json'), JSON.stringify({ hello: 'Hello', only: 'English' }));
  writeFileSync(join(folder, 'de.json'), JSON.stringify({ hello: 'Hallo' }));

  const { module } = await runnerImport(join(folder, 'de.json'), { root, plugins: [wholeTexts()] });
  expect(module).toMatchObject({ default: { hello: 'Hallo', only: 'English' } });
});
