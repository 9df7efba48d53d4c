import { expect, it } from 'vitest';

import { events } from '../../../shared/events.ts';
import type { BroadcastMessages } from '../broadcasts.ts';
import { createBookmarks } from './bookmarks.ts';

const call = ['callControl:callEstablished', 'callControl:callEnded'] as const;

function setUp() {
  const broadcasts = events<BroadcastMessages>();
  const router = { has: (name: string) => ['CONTACTS', 'INSTRUCTIONS'].includes(name) };
  const bookmarks = createBookmarks({ broadcasts, router });
  const happen = (...names: string[]) => {
    for (const name of names) broadcasts.send(name as 'AUTH:RESET');
  };
  for (const [place, list] of ['CONTACTS', 'INSTRUCTIONS', 'FILE_MANAGER photos'].entries()) {
    bookmarks.find(list);
    bookmarks.keep(list, { top: place + 1 });
  }
  return { ...bookmarks, happen };
}

it('a list is where it was, until it is opened anew', () => {
  const { find, forget, keep } = setUp();
  keep('CONTACTS', { view: { query: 'Lea' } });
  expect(find('CONTACTS')).toEqual({ top: 1, view: { query: 'Lea' } });
  forget('CONTACTS');
  expect([find('CONTACTS'), find('INSTRUCTIONS')]).toEqual([undefined, { top: 2 }]);
});

it.each([
  ['a call came', call],
  ['a file was shared from it', ['products:share-file-in-conference']],
])('what was open when %s waits for its person once, and for nobody else', (_, events) => {
  const { find, forget, happen } = setUp();
  const openAnew = () =>
    ['CONTACTS', 'INSTRUCTIONS', 'FILE_MANAGER'].map((feature) => {
      forget(feature);
      return find(feature === 'FILE_MANAGER' ? 'FILE_MANAGER photos' : feature)?.top;
    });
  happen(...events);
  expect(openAnew()).toEqual([undefined, 2, 3]);
  expect(openAnew()).toEqual([undefined, undefined, undefined]);

  const other = setUp();
  other.happen(...events, 'AUTH:RESET');
  expect(other.find('INSTRUCTIONS')).toBeUndefined();
});
