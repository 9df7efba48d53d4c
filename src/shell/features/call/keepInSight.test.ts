// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { keepInSight } from './keepInSight.ts';

test.each([
  ['a keyboard covers half of the page', { height: innerHeight / 2, offsetTop: 30, scale: 1 }, true],
  ['the address bar slides in', { height: innerHeight - 60, offsetTop: 0, scale: 1 }, false],
  ['the person zooms in', { height: innerHeight / 2, offsetTop: 30, scale: 2 }, false],
])('when %s', (_, seen, isCovered) => {
  const page = document.createElement('main');
  const life = new AbortController();
  const view = Object.assign(new EventTarget(), { height: innerHeight, offsetTop: 0, scale: 1 });
  keepInSight(page, life.signal, view);
  const field = document.body.appendChild(document.createElement('input'));
  field.focus();
  const show = vi.spyOn(field, 'scrollIntoView');
  const look = (change: typeof seen) => {
    Object.assign(view, change).dispatchEvent(new Event('resize'));
    return [page.style.top, page.style.height];
  };
  expect(look(seen)).toEqual(isCovered ? ['30px', `${innerHeight / 2}px`] : ['', '']);
  expect(show).toHaveBeenCalledTimes(isCovered ? 1 : 0);
  expect(look({ height: innerHeight, offsetTop: 0, scale: 1 })).toEqual(['', '']);
});
