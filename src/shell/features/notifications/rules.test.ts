import { expect, it } from 'vitest';

import type { NotificationRecord } from '../../../protocol/notifications.ts';
import { groupNotifications } from './rules.ts';

const record = (_id: string, date: string, rest: Partial<NotificationRecord>) =>
  ({ _id, date, is_read: false, user: { _id: 'me' }, ...rest }) as NotificationRecord;

const missed = (_id: string, date: string, id = 'a@example.com') =>
  record(_id, date, { category: 'missed_call', metadata: { partner: { id } } });
const chat = (_id: string, date: string) =>
  record(_id, date, { category: 'chat', metadata: { msg: { _id, chat: { _id: 'c', type: 'group' } } } });

const groups = (...records: NotificationRecord[]) =>
  groupNotifications(records).map(({ content }) => content.map(({ _id }) => _id).join(' '));

it('groups what belongs together, the latest arrival first', () => {
  const ring = { category: 'call' } as unknown as Partial<NotificationRecord>;
  const cases: [string[], NotificationRecord[]][] = [
    [['2 1'], [missed('1', '2024-03-05T00:10Z'), missed('2', '2024-03-05T23:50Z')]],
    // A new day begins in UTC, wherever the person is.
    [
      ['2', '1'],
      [missed('1', '2024-03-05T23:50Z'), missed('2', '2024-03-06T00:10Z')],
    ],
    [
      ['2', '1'],
      [missed('1', '2024-03-05T08:00Z'), missed('2', '2024-03-05T09:00Z', 'b@example.com')],
    ],
    [
      ['3 1', '2'],
      [chat('1', '2024-03-01T08:00Z'), missed('2', '2024-03-05T08:00Z'), chat('3', '2024-03-07T08:00Z')],
    ],
    [[], [record('1', '2024-03-05T08:00Z', ring)]],
  ];
  for (const [expected, records] of cases) expect(groups(...records)).toEqual(expected);
});
