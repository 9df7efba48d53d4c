/*
 * Answers who belongs to a chat and who looks after it, and builds the chat and message records
 * that clients receive. A membership row outlives the membership: with `left` set it stays in the
 * table, so the lookups here filter it out, while `asChat` still lists it among the participants.
 * `asChat` and `asMessage` look users up as they stand at that moment, and drop fields such as
 * `pair` and `origin` that serve lookups in the store.
 */
import { randomUUID } from 'node:crypto';

import type { ChatRecord, MessageRecord } from '../../../src/protocol/chat.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { hasFeature } from '../../core/request.ts';
import { dateIn } from '../../core/time.ts';
import { createContacts } from '../contacts/contacts.ts';
import { memberId, openChatTables, pairOf, type StoredChat, type StoredMessage } from './table.ts';

/**
 * `every` is true for an empty list, so without the length checks a message that had no recipients
 * would show as read. With two recipients of whom one has read it, `userRead` is false.
 */
export const metadataOf = ({ metadata, states }: StoredMessage) => ({
  ...metadata,
  globalState: {
    userReceived: states.length > 0 && states.every(({ received }) => received),
    userRead: states.length > 0 && states.every(({ read }) => read),
  },
});

/** Keeps who is in which chat, and turns chats and messages into what clients read. */
export function createChats({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const tables = openChatTables(records);
  const { chats, members, messages, unread } = tables;
  const contacts = service(createContacts);

  const hasChat = (user: Pick<StoredUser, 'team'>) => hasFeature(records, user, 'CHAT');

  function memberOf(chat: string, user: string) {
    const member = members.get(memberId(chat, user));
    return member?.left ? undefined : member;
  }

  const membersOf = (chat: string) => members.where('chat', chat).filter(({ left }) => !left);

  const takesPart = (user?: StoredUser): user is StoredUser =>
    user !== undefined && !user.inactiveSince && hasChat(user);

  /** The member who joined first looks after a group whose owner can't. */
  function ownerOf({ _id, type, owner }: StoredChat): string {
    // A direct chat keeps its stored owner whatever became of them.
    if (type !== 'group' || takesPart(records.users.get(owner))) return owner;
    const others = membersOf(_id)
      .toSorted((one, other) => Date.parse(one.joined) - Date.parse(other.joined))
      .map(({ user }) => records.users.get(user));
    // With nobody able to take over, the stored owner stands, even if that account is gone.
    return others.find(takesPart)?._id ?? owner;
  }

  // The id comes from chat and user, so admitting somebody who had left replaces their old row:
  // `left` goes and `joined` starts anew.
  const admit = (chat: string, user: string) =>
    members.save({ _id: memberId(chat, user), chat, user, muted: false, joined: dateIn(0) });

  function create(details: Omit<StoredChat, '_id'>, others: string[]) {
    const chat = { ...details, _id: randomUUID() };
    // Chat and members belong in one step, because `createMessages` removes any chat it finds
    // without member rows when it starts.
    records.together(() => {
      chats.save(chat);
      for (const user of [chat.owner, ...others]) admit(chat._id, user);
    });
    return chat;
  }

  // A user without a record becomes null, so a participant can be listed with `user: null`.
  function asUser(id: string, reader: string) {
    const user = records.users.get(id);
    return user
      ? { ...contacts.asContact(user, reader), team: user.team, inactive: Boolean(user.inactiveSince) }
      : null;
  }

  function asMessage(message: StoredMessage): MessageRecord {
    const { origin: _, chat: id, from, states, ...content } = message;
    const { type, name } = chats.get(id) ?? {};
    const author = records.users.get(from);
    return {
      ...content,
      chat: { _id: id, type, name },
      from: { _id: from, email: author?.email, name: author?.name },
      states: states.map(({ user, received, read }) => ({ user, received, read })),
      metadata: metadataOf(message),
    };
  }

  return {
    tables,
    hasChat,
    memberOf,
    membersOf,
    ownerOf,
    admit,
    create,
    asMessage,
    /** The members who take part now: a team may have lost its chat since. */
    readersOf: (chat: string) =>
      membersOf(chat)
        .flatMap(({ user }) => records.users.get(user) ?? [])
        .filter(hasChat),
    between(owner: string, partner: string) {
      const pair = pairOf(owner, partner);
      // An existing chat keeps its owner, whoever asks for it later.
      return chats.where('pair', pair)[0] ?? create({ type: 'direct', owner, pair }, [partner]);
    },
    // The unread count, the mute flag and the contact details are those of `reader`, so a record
    // built for one member doesn't fit another.
    asChat(stored: StoredChat, reader: string): ChatRecord {
      const { pair: _, owner: __, ...chat } = stored;
      const [last] = messages.latest('chat', chat._id, 1);
      return {
        ...chat,
        owner: asUser(ownerOf(stored), reader),
        participants: members
          .where('chat', chat._id)
          .map(({ user, muted, joined, left }) => ({ user: asUser(user, reader), muted, joined, left })),
        message: last && asMessage(last),
        unreadMessages: unread.count('member', memberId(chat._id, reader)),
        isMuted: memberOf(chat._id, reader)?.muted === true,
      };
    },
  };
}
