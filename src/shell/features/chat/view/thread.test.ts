import { expect, test } from 'vitest';

import { merge, type Message, type News, type Side, type Thread } from './thread.ts';

/** "3" is stored, "a?" is an own message that waits, "a4" one that was stored as 4, "3x" was deleted. */
function messageOf(word: string): Message {
  const [, uuid, _id, mark] = /^([a-w])?(\d+)?([?x])?$/.exec(word) ?? [];
  return { uuid, _id, from: { _id: 'me' }, wasDeleted: mark === 'x' };
}
const messagesOf = (words: string) => words.split(' ').filter(Boolean).map(messageOf);
const wordOf = ({ uuid = '', _id = '?', wasDeleted }: Message) => `${uuid}${_id}${wasDeleted ? 'x' : ''}`;

/** "3 4 / 4" has two of four messages. */
function threadOf(text: string): Thread {
  const [words = '', count] = text.split('/');
  return { messages: messagesOf(words), count: Number(count) };
}

type Step = (asked: Thread) => News;

const page =
  (side: Side, text: string): Step =>
  (asked) => ({ kind: 'page', side, asked, docs: [...threadOf(text).messages], count: threadOf(text).count });
const arrives =
  (word: string): Step =>
  () => ({ kind: 'message', message: messageOf(word) });
const confirmed =
  (uuid: string, id: string): Step =>
  () => ({ kind: 'confirmed', uuid, id });
const deleted =
  (id: string): Step =>
  () => ({ kind: 'deleted', id });

test.each<[string, string, Step[], string]>([
  ['the first page', '/ 0', [page('newest', '3 4 / 4')], '3 4 / 4'],
  ['an arrival before the first page', '/ 0', [arrives('5'), page('newest', '3 4 / 4')], '3 4 5 / 5'],
  ['an arrival that the page has too', '/ 0', [arrives('4'), page('newest', '3 4 / 4')], '3 4 / 4'],
  ['an arrival counts, once', '3 4 / 4', [arrives('5'), arrives('5')], '3 4 5 / 5'],
  [
    'an own message counts when confirmed',
    '4 / 4',
    [arrives('a?'), confirmed('a', '5'), confirmed('a', '5')],
    '4 a5 / 5',
  ],
  ['an older page', '3 4 / 4', [page('older', '1 2 / 4')], '1 2 3 4 / 4'],
  [
    'an older page that an arrival has shifted',
    '3 4 / 4',
    [arrives('5'), page('older', '2 3 / 5')],
    '2 3 4 5 / 5',
  ],
  [
    'an older page that a deletion has shifted',
    '4 5 / 5',
    [deleted('5'), page('older', '1 2 / 4')],
    '4 5x / 4',
  ],
  ['a count that promised too much', '1 2 / 9', [page('older', '/ 9')], '1 2 / 2'],
  ['a short gap keeps the older pages', '1 2 3 / 3', [page('newest', '3 4 / 4')], '1 2 3 4 / 4'],
  ['a gap longer than a page', '1 2 / 2', [page('newest', '5 6 / 6')], '5 6 / 6'],
  ['a deletion that was missed', '1 2 3 / 3', [page('newest', '1 3 / 2')], '1 3 / 2'],
  ['a missed deletion further back', '1 2 3 4 / 4', [page('newest', '3 4 / 3')], '3 4 / 3'],
  ['what waits stays last', '1 a? / 1', [page('newest', '1 2 / 2')], '1 2 a? / 2'],
  ['a confirmation that was missed', '1 a? / 1', [page('newest', '1 a2 / 2')], '1 a2 / 2'],
  [
    'a confirmation ahead of the page',
    '1 a? / 1',
    [confirmed('a', '2'), page('newest', '1 / 1')],
    '1 a2 / 2',
  ],
  ['a page without uuids', '1 a? / 1', [page('newest', '1 2 / 2'), confirmed('a', '2')], '1 2 / 2'],
  ['a message that was stored twice', '/ 0', [page('newest', 'a1 a2 / 2')], 'a2 / 2'],
  [
    'a page from before a deletion',
    '1 2 / 2',
    [deleted('2'), deleted('2'), page('newest', '1 2 / 2')],
    '1 2x / 2',
  ],
  [
    'no arrival joins a page in the middle',
    '/ 0',
    [page('around', '2 3 / 9'), arrives('10'), page('newer', '3 4 / 10')],
    '2 3 4 / 10',
  ],
])('%s', (_, before, steps, after) => {
  const asked = threadOf(before);
  const { messages, count } = steps.reduce((thread, step) => merge(thread, step(asked)), asked);
  expect(`${messages.map(wordOf).join(' ')} / ${count}`).toBe(after);
});

test('a state finds its message by either id, and no other', () => {
  const metadata = { globalState: { userRead: true } };
  const told = (ids: object) =>
    merge(threadOf('1 a? 2 / 2'), { kind: 'state', metadata, ...ids })
      .messages.filter((one) => one.metadata)
      .map(wordOf);
  expect([told({ id: '1' }), told({ uuid: 'a' }), told({})]).toEqual([['1'], ['a?'], []]);
});

test('a page that was overtaken does not take the ticks of a message back', () => {
  const asked = threadOf('a4 / 1');
  const metadata = { globalState: { userReceived: true, userRead: true } };
  const read = merge(asked, { kind: 'state', id: '4', metadata });
  expect(merge(read, page('newest', 'a4 / 1')(asked)).messages).toMatchObject([{ metadata }]);
});
