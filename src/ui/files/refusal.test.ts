import { expect, test } from 'vitest';

import { refusalOf } from './refusal.ts';

const MB = 1024 * 1024;
const uploadRules = { images: { mimeTypes: ['image/png'], maxSize: 2 }, maxFileSize: 5 };
const t = (key: string, values: Record<string, unknown> = {}) =>
  [key.split('.').at(-1), values['{0}'], values['{1}']].filter(Boolean).join(' | ');

test.each([
  ['a.png', 'image/png', 1, undefined],
  ['a.png', 'image/png', 3 * MB, 'fileTypeSizeTooLarge | a.png | 2 MB'],
  ['a.png', 'image/png', 6 * MB, 'fileSizeTooLarge | a.png | 5 MB'],
  ['a.png', 'image/png', 0, 'fileEmpty | a.png'],
  ['a.gif', 'image/gif', 1, 'a.gif: fileTypeNotAccepted'],
  ['a.pdf', 'application/pdf', 1, 'a.pdf: fileTypeNotAccepted'],
])('%s of type %s with %i bytes', (name, type, size, refusal) => {
  const file = new File(['x'.repeat(size)], name, { type });
  expect(refusalOf(file, ['image/png', 'image/gif'], { t, uploadRules })).toBe(refusal);
});

test('without rules no file is called too large', () => {
  const file = new File(['x'], 'a.png', { type: 'image/png' });
  expect(refusalOf(file, ['image/png'], { t, uploadRules: null })).toBe('serverError');
});
