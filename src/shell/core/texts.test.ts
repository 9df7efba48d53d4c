import { expect, it } from 'vitest';

import { fillText, preferredLanguage } from '../../shared/texts.ts';
import { createTexts } from './texts.ts';

const tables: Record<string, Record<string, string>> = {
  en: { hello: 'Hello {{name}}', only: 'English' },
  de: { hello: 'Hallo {{name}}' },
};

it('fills in values as they are, and English where a language has no text', async () => {
  const texts = createTexts(async (code) => tables[code]!);
  await texts.use('de');
  expect(texts.t<string>('hello', { name: "$& $' {{name}}" })).toBe("Hallo $& $' {{name}}");
  expect(texts.t<string>('only')).toBe('English');
  expect(texts.t<string>('No key, but a text.')).toBe('No key, but a text.');
});

it('keeps its texts when a table does not come, and follows the latest request', async () => {
  let deliver = () => {};
  const texts = createTexts((code) =>
    code === 'fr'
      ? Promise.reject(new Error('offline'))
      : new Promise((resolve) => {
          if (code === 'de') deliver = () => resolve(tables.de!);
          else resolve(tables.en!);
        }),
  );
  await texts.use('en');
  await expect(texts.use('fr')).rejects.toThrow('offline');
  expect(texts.language.get()).toBe('en');

  const overtaken = texts.use('de');
  await texts.use('en');
  deliver();
  expect(await overtaken).toBe(false);
  expect(texts.t<string>('hello')).toBe('Hello ');
});

it.each([
  [['de-AT', 'en'], 'de'],
  [['xx', 'fr_CA'], 'fr'],
  [['zh-TW'], 'tw'],
  [['zh-CN'], 'cn'],
  [['tw-GH'], 'en'],
  [[], 'en'],
])('speaks to %j in %s', (tags, code) => {
  expect(preferredLanguage(tags)).toBe(code);
});

it('leaves out a value that is missing', () => {
  expect(fillText('{{ user }} left')).toBe(' left');
});
