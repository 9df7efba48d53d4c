import { expect, it } from 'vitest';

import { createTranslate } from './translate.ts';

it('translates a key to its text, a list to texts by key, and refuses nothing at all', async () => {
  const translate = createTranslate({ whole: async () => {}, t: (key, values) => `${key} ${values?.name}` });
  expect(await translate('hello', { name: 'Kim' })).toBe('hello Kim');
  expect(await translate(['hello', 'bye'], { name: 'Kim' })).toEqual({ hello: 'hello Kim', bye: 'bye Kim' });
  await expect(translate('')).rejects.toThrow('nothing to translate');
});
