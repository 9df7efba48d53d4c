/*
 * Hands groups to a new owner when theirs is deleted, and tells the partners in direct chats when
 * an account is deactivated, reactivated or deleted. Creating it does the work: it first passes on
 * groups whose owner has no record, then listens to the accounts for what follows.
 */
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { createAccounts } from '../account/accounts.ts';
import { createChats } from './chats.ts';
import { createMessages } from './messages.ts';
import type { StoredChat } from './table.ts';

/** A group goes on without whoever is gone, and its longest member looks after it. */
export function createHeirs({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const chats = service(createChats);
  const messages = service(createMessages);
  const { tables } = chats;

  function heirIn(chat: string) {
    const others = chats
      .membersOf(chat)
      .toSorted((one, other) => Date.parse(one.joined) - Date.parse(other.joined))
      .flatMap(({ user }) => records.users.get(user) ?? []);
    // Somebody active who has the chat feature is preferred. Failing that, the longest member with
    // a record gets the group, so that its owner at least exists.
    return others.find((user) => !user.inactiveSince && chats.hasChat(user)) ?? others[0];
  }

  function passOn(chat: StoredChat) {
    const owner = heirIn(chat._id)?._id;
    // With no member left who has a record, the chat stays as it is.
    if (owner) tables.chats.save({ ...chat, owner });
  }

  // Earlier versions left them with whoever was gone.
  for (const chat of tables.chats.all()) {
    if (chat.type === 'group' && !records.users.get(chat.owner)) passOn(chat);
  }

  /** Whoever writes to this person reads whether anybody will answer. */
  function tellPartners({ _id: user }: StoredUser) {
    for (const { chat } of tables.members.where('user', user)) {
      if (tables.chats.get(chat)?.type === 'direct') messages.tellUpdated(chat, user);
    }
  }

  const accounts = service(createAccounts);
  accounts.on('deactivated', tellPartners);
  accounts.on('reactivated', tellPartners);
  accounts.on('deleted', (user) => {
    const gone = user._id;
    tellPartners(user);
    for (const member of tables.members.where('user', gone)) {
      const chat = tables.chats.get(member.chat);
      if (chat?.type !== 'group' || member.left) continue;
      // Dismissed before `passOn`, because `heirIn` chooses among the present members and must not
      // find the one who is gone.
      messages.dismiss(member);
      if (chat.owner === gone) passOn(chat);
      messages.tellUpdated(chat._id);
    }
  });
}
