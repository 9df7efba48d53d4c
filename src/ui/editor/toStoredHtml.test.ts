// @vitest-environment happy-dom
import Quill from 'quill';
import { expect, it } from 'vitest';

import { formats } from './formats.ts';
import { fromStoredHtml } from './fromStoredHtml.ts';
import { toStoredHtml } from './toStoredHtml.ts';

const quill = new Quill(document.createElement('div'), { formats });

function readAndWrite(html: string): string {
  quill.setContents(fromStoredHtml(html, quill));
  return toStoredHtml(quill.root);
}

it.each([
  ['blanks in a row', '<p>a\u00a0 b</p>'],
  ['empty lines', '<p>a</p><p><br></p><p>b</p>'],
  ['lists in lists', '<ol><li>a<ul><li>b</li><li>c</li></ul></li><li>d</li></ol>'],
  ['lists of two kinds', '<ul><li>a</li></ul><ol><li>b</li></ol>'],
  ['places', '<p class="ql-align-center">a</p><p class="ql-indent-2">b</p>'],
  ['pictures', '<p><img src="data:image/gif;base64,R0lGODlhAQABAAAAACw="></p>'],
])('%s come back the same', (_, html) => {
  expect(readAndWrite(html).replaceAll('&nbsp;', '\u00a0')).toBe(html);
});

it('takes lists and code as they were stored in earlier years', () => {
  expect(
    readAndWrite('<ul><li>a</li><li class="ql-indent-1">b</li></ul><pre class="ql-syntax">c\n</pre>'),
  ).toBe('<ul><li>a<ul><li>b</li></ul></li></ul><pre>\nc\n</pre>');
});
