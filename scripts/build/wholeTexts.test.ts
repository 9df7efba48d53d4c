import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

import { runnerImport } from 'vite';
import { expect, it } from 'vitest';

import { wholeTexts } from './wholeTexts.ts';

it('gives a language the English texts that it lacks, those that the first code names apart from the others', async ({
  onTestFinished,
}) => {
  const root = mkdtempSync(join(tmpdir(), 'texts-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const texts = {
    'page.hello': 'Hello',
    'page.day.mon': 'Monday',
    'page.only': 'English',
    'page.only.here': 'A key that goes on from another',
    'page.later': 'Later',
  };
  const files = {
    'src/shell/texts/en.json': JSON.stringify(texts),
    'src/shell/texts/de.json': JSON.stringify({ 'page.hello': 'Hallo' }),
    'src/main.ts': `import {\n  greet,\n} from './greet.ts';\nexport const late = () => import('./late.ts');`,
    'src/greet.ts': "t('page.hello') + t(`page.day.${day}`)",
    'src/late.ts': "t('page.later')",
  };
  for (const [name, content] of Object.entries(files)) {
    mkdirSync(dirname(join(root, name)), { recursive: true });
    writeFileSync(join(root, name), content);
  }

  const plugins = [wholeTexts([join(root, 'src/main.ts')])];
  const load = async (part: string) =>
    (
      await runnerImport<{ default: object }>(`${join(root, 'src/shell/texts/de.json')}?${part}`, {
        root,
        plugins,
      })
    ).module.default;
  expect(await load('first')).toEqual({ 'page.hello': 'Hallo', 'page.day.mon': 'Monday' });
  expect(await load('later')).toEqual({
    'page.only': 'English',
    'page.only.here': 'A key that goes on from another',
    'page.later': 'Later',
  });
});
