// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { KitContext, plainKit } from '../kit.ts';
import { keepBookmarks } from './testing.ts';
import { useBookmark } from './useBookmark.ts';

const scrolls = { overflowY: 'auto' } as const;

function List({ name, isScroller }: { name: string; isScroller: boolean }) {
  const { view, change, entries, drawn } = useBookmark(name, { query: '', order: 'date' });
  return (
    <section style={isScroller ? {} : scrolls} aria-label={`${view.query} ${view.order} ${drawn}`}>
      <button type="button" onClick={() => change({ ...view, query: 'pump' })}>
        Search
      </button>
      <ul ref={entries} style={isScroller ? scrolls : {}}>
        <li>Pump</li>
      </ul>
    </section>
  );
}

test.each([
  ['a list is as it was left', 'FILES', false, 'pump date 1', 700],
  ['so is one that scrolls by itself', 'FILES', true, 'pump date 1', 700],
  ['a list without a name begins anew', '', false, ' date 0', 0],
])('%s', (_, name, isScroller, words, top) => {
  const bookmarks = keepBookmarks();
  const open = () => {
    cleanup();
    render(
      <KitContext value={{ ...plainKit, bookmarks }}>
        <List {...{ name, isScroller }} />
      </KitContext>,
    );
    return screen.getByRole(isScroller ? 'list' : 'region');
  };
  const list = open();
  fireEvent.click(screen.getByRole('button'));
  list.scrollTop = 700;
  fireEvent.scroll(list);
  const again = open();
  expect([screen.getByRole('region').getAttribute('aria-label'), again.scrollTop]).toEqual([words, top]);
});
