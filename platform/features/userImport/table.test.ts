import { expect, test } from 'vitest';

import { cellsOf, rowsOf } from './table.ts';

test.each([
  ['a,b\r\n\r\n , \r\nc,', ',', [['a', 'b'], ['c']]],
  [
    '"Gear, Gustav" , "say ""hi"""\n"two\nlines",x',
    ',',
    [
      ['Gear, Gustav', 'say "hi"'],
      ['two\nlines', 'x'],
    ],
  ],
  [
    '"never ends,x\n"Anna",y',
    ',',
    [
      ['"never ends', 'x'],
      ['Anna', 'y'],
    ],
  ],
  [
    'a\t"b\tc"\t\nd, e\tf',
    '\t',
    [
      ['a', 'b\tc'],
      ['d, e', 'f'],
    ],
  ],
] as const)('reads %j', (text, separator, cells) => {
  const lines = cellsOf(text, separator);
  expect(lines.map((line) => line.filter((cell, place) => cell || place < line.length - 1))).toEqual(cells);
});

const bytes = (text: string, encoding: BufferEncoding = 'utf8') => Buffer.from(text, encoding);

test.each([
  ['with columns in another order', bytes('\uFEFFEmail,Phone,NAME\nz@x.de,1,Zoë')],
  ['of an older program', bytes('name,email\nZoë,z@x.de', 'latin1')],
  ['with semicolons', bytes('name;email\r\n"Zoë";z@x.de')],
  ['with tabs', bytes('\uFEFFname\temail\r\nZoë\tz@x.de\r\n', 'utf16le')],
])('a file %s names its people', (_, file) => {
  expect(rowsOf(file)).toEqual([{ name: 'Zoë', email: 'z@x.de', role: '', team: '', language: '' }]);
});
