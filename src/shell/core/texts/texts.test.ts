import { expect, it, vi } from 'vitest';

import { fillText, quoteOf, preferredLanguage } from '../../../shared/texts/texts.ts';
import { createTexts } from './texts.ts';

const tables: Record<string, Record<string, string>> = {
  en: { hello: 'Hello {{name}}' },
  de: { hello: 'Hallo {{name}}' },
};

it('reads English for a language that has no table', async () => {
  const texts = createTexts();
  await texts.use('xx');
  expect(texts.t('general.button.save')).toBe('Save');
});

it('loads one table, and fills in values as they are', async () => {
  const load = vi.fn<(code: string) => Promise<Record<string, string>>>(async (code) => tables[code]!);
  const texts = createTexts(load);
  await texts.use('de');
  expect(load.mock.calls).toEqual([['de', 'first']]);
  expect(texts.t<string>('hello', { name: "$& $' {{name}}" })).toBe("Hallo $& $' {{name}}");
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

it('fetches the other texts with the first that is asked for, again after a failure, and in each later language', async () => {
  vi.useFakeTimers();
  const parts: Record<string, Record<string, string>> = {
    'de first': { hello: 'Hallo' },
    'de later': { bye: 'Tschüss' },
    'fr first': { hello: 'Bonjour' },
    'fr later': { bye: 'Au revoir' },
  };
  const load = vi.fn<(code: string, part: string) => Promise<Record<string, string>>>(
    async (code, part) => parts[`${code} ${part}`]!,
  );
  const texts = createTexts(load);
  await texts.use('de');
  load.mockRejectedValueOnce(new Error('offline'));
  const drawn: string[] = [];
  const draw = () => drawn.push(texts.t<string>('bye'));
  texts.table.watch(draw);
  draw();
  await vi.runAllTimersAsync();
  expect(drawn).toEqual(['', '', 'Tschüss']);

  await texts.use('fr');
  expect(drawn.at(-1)).toBe('Au revoir');
  expect(texts.t<string>('unknown')).toBe('unknown');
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

it('keeps a name whole inside a Persian text, and a Persian text behind a name', () => {
  expect(fillText('{{user}} پیوست.', { user: 'Kim (2)' })).toBe('\u2068Kim (2)\u2069 پیوست.');
  expect(quoteOf('Kim', 'فشار 180 bar است؟')).toBe('Kim: \u2068فشار 180 bar است؟\u2069');
  expect(quoteOf('Kim', '180 bar?')).toBe('Kim: 180 bar?');
});
