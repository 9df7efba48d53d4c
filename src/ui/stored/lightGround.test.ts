// @vitest-environment happy-dom
import { expect, test } from 'vitest';

import { setGround } from './lightGround.ts';

test.each([
  ['plain <b>words</b>', false],
  ['<font color="#002966">an old text</font>', true],
  ['<span style="color: black">pasted</span>', true],
  ['<span style="color: rgb(0, 41, 102)">dark blue</span>', true],
  ['<span style="background-color: rgb(255, 255, 0)">marked</span>', true],
  ['<span style="color: rgb(255, 255, 0)">yellow, written on a dark ground</span>', false],
  ['<span style="color: #ffffff">white</span> and <span style="color: rgb(230, 0, 0)">red</span>', true],
])('a dark theme shows %s on white: %s', (html, isOnWhite) => {
  const box = document.createElement('div');
  box.innerHTML = html;
  setGround(box);
  expect(box.classList.contains('is-on-white')).toBe(isOnWhite);
});
