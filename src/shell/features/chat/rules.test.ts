import { expect, test } from 'vitest';

import type { ChatUser } from '../../../protocol/chat.ts';
import { listTime, minutesAndSeconds } from './dates.ts';
import { mayRemove } from './group/rules.ts';
import { listed } from './list/rules.ts';
import { canDelete } from './message/rules.ts';
import { withPartner, type Chat } from './rules.ts';
import { ableToCall } from './view/rules.ts';

const user = (_id: string, more: object = {}): ChatUser => ({
  _id,
  name: _id,
  email: '',
  role: 'expert',
  ...more,
});
const chat = (_id: string, more: Partial<Chat> = {}): Chat => ({
  _id,
  type: 'direct',
  participants: [],
  ...more,
});

test.each([
  ['2024-03-06T09:59:30', '2024-03-06T10:00', 'general.label.date.now'],
  ['2024-03-06T09:59:00', '2024-03-06T10:00', '09:59'],
  ['2024-03-05T23:30', '2024-03-06T09:00', 'general.label.date.yesterday'],
  ['2024-03-05T08:00', '2024-03-06T10:00', 'general.label.weekday.tuesday'],
  ['2024-03-02T08:00', '2024-03-03T10:00', '2.03.2024 08:00'],
])('a message of %s, seen at %s, is labelled %s', (written, now, label) => {
  expect(listTime(new Date(written), (key) => key, new Date(now))).toBe(label);
});

test('seconds are rounded before they become minutes', () => {
  expect([59.6, 300, Infinity, -1].map(minutesAndSeconds)).toEqual(['01:00', '05:00', '00:00', '00:00']);
});

test('the list has the latest first, and no chat that one has only looked into, unless it is chosen', () => {
  const chats = [
    chat('theirs', { owner: user('Kim'), participants: [{ user: user('Kim') }] }),
    chat('ten', { message: { dateTime: '2024-03-05T10:00' } }),
    chat('mine', { owner: user('me') }),
    chat('chosen', { owner: user('me') }),
    chat('eleven', { message: { dateTime: '2024-03-05T11:00', textContent: 'kimchi' } }),
    chat('open', { type: 'group' }),
  ];
  const ids = (search: string) =>
    listed(
      chats,
      { me: 'me', activeChat: 'open', search, isSelected: ({ _id }) => _id === 'chosen' },
      (key) => key,
    ).map(({ _id }) => _id);
  expect([ids(''), ids('KIM')]).toEqual([
    ['eleven', 'ten', 'theirs', 'chosen'],
    ['eleven', 'theirs'],
  ]);
});

test.each([
  ['con', []],
  ['nic', []],
  ['directive', []],
  ['me@', []],
  ['kim', ['direct']],
  ['KIM@EXAMPLE', ['direct']],
  ['lea@', ['group']],
  ['valves', ['group']],
  ['has left', ['group']],
  ['pump.pdf', ['direct']],
])('the search for %j goes by what people know of a chat: %j', (search, found) => {
  const [me, kim, lea] = ['me', 'kim', 'lea'].map((id) => ({
    user: user(id, { email: `${id}@example.com` }),
  }));
  const chats = [
    withPartner(
      chat('direct', {
        participants: [me!, kim!],
        message: { type: 'document', attachments: [{ file: 'f', filename: 'pump.pdf' }] },
      }),
      'me',
      'deleted',
    ),
    chat('group', {
      type: 'group',
      description: 'Pumps and valves',
      icon: 'icon',
      participants: [me!, lea!],
      message: { type: 'event', textContent: 'directive.chat.message.event.left_chat' },
    }),
  ];
  const t = (key: string) => (key.endsWith('left_chat') ? 'Somebody has left' : '');
  expect(listed(chats, { me: 'me', activeChat: null, search }, t).map(({ _id }) => _id)).toEqual(found);
});

test.each([
  [599, {}, undefined, true],
  [601, {}, null, false],
  [1, {}, 0, false],
  [1, { _id: undefined }, 10, false],
  [1, { from: { _id: 'you' } }, 10, false],
])(
  'after %i s, a message with %j and a limit of %s can be deleted: %s',
  (seconds, changes, limit, expected) => {
    const message = { _id: '1', from: { _id: 'me' }, dateTime: 0, ...changes };
    expect(canDelete(message, 'me', limit, seconds * 1000)).toBe(expected);
  },
);

test.each([
  [{ onlineStatus: { online: false, hasPush: true } }, true],
  [{ onlineStatus: { online: false, hasPush: false } }, false],
  [{ onlineStatus: { online: true }, availability: { presence: { weekdays: '0000000' } } }, false],
  [{}, false],
])('a partner with %j can be called: %s', (status, expected) => {
  expect(ableToCall(chat('c', { partner: user('Kim', status) }))).toBe(expected);
});

test('a group keeps its owner, its editor, and two members', () => {
  const removable = (...ids: string[]) => {
    const group = chat('g', { owner: user('owner'), participants: ids.map((id) => ({ user: user(id) })) });
    return ids.filter((id) => mayRemove(group, user(id), 'me'));
  };
  expect([removable('me', 'owner', 'Kim'), removable('owner', 'Kim')]).toEqual([['Kim'], []]);
});
