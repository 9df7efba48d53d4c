// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { KitContext, plainKit } from '../kit.ts';
import { keepBookmarks } from './testing.ts';
import { useBookmark } from './useBookmark.ts';

function List({ name }: { name: string }) {
  const { view, change, entries, drawn } = useBookmark(name, { query: '', order: 'date' });
  return (
    <section style={{ overflowY: 'auto' }} aria-label={`${view.query} ${view.order} ${drawn}`}>
      <button type="button" onClick={() => change({ ...view, query: 'pump' })}>
        Search
      </button>
      <ul ref={entries}>
        <li>Pump</li>
      </ul>
    </section>
  );
}

test.each([
  ['a list is as it was left', 'FILES', 'pump date 1', 700],
  ['a list without a name begins anew', '', ' date 0', 0],
])('%s', (_, name, words, top) => {
  const bookmarks = keepBookmarks();
  const open = () => {
    cleanup();
    render(
      <KitContext value={{ ...plainKit, bookmarks }}>
        <List name={name} />
      </KitContext>,
    );
    return screen.getByRole('region');
  };
  const list = open();
  fireEvent.click(screen.getByRole('button'));
  list.scrollTop = 700;
  fireEvent.scroll(list);
  const again = open();
  expect([again.getAttribute('aria-label'), again.scrollTop]).toEqual([words, top]);
});
