import type { HookComponent } from '../../../src/protocol/webhooks.ts';
import type { StoredUser } from '../../core/records.ts';
import type { StoredCall } from '../calls/table.ts';

/** What happens here that others may want to hear of. The data's fields can be put into a request. */
export const HOOK_COMPONENTS = [
  {
    name: 'call',
    hookTypes: ['started', 'ended'],
    hookParameter: { name: 'callID', example: '3f2b8c1e-6d5a-4b0f-9e7c-1a2b3c4d5e6f' },
  },
  {
    name: 'user',
    hookTypes: ['created', 'deleted'],
    hookParameter: { name: 'userID', example: '9c1d7e5a-2b4f-4a6e-8d3c-5f6a7b8c9d0e' },
  },
] satisfies HookComponent[];

/** What an event tells, by source. */
export type EventData = Record<string, Record<string, string>>;

const timeOf = (time?: number) => (time ? new Date(time).toISOString() : '');

export const tellCall = ({
  _id,
  title,
  description,
  owner,
  tags,
  startedAt,
  ...call
}: StoredCall): EventData => ({
  call: {
    id: _id,
    title,
    description,
    tags: tags.join(', '),
    owner: owner.email,
    ownerName: owner.name,
    participants: call.participants.map(({ name }) => name).join(', '),
    startedAt: timeOf(startedAt),
    endedAt: timeOf(call.endedAt),
  },
});

export const tellUser = ({ _id, name, email, role, language = '', team = '' }: StoredUser): EventData => ({
  user: { id: _id, name, email, role, language, team },
});
