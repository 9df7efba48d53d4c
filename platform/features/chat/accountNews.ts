/*
 * Subscribes to account events and turns them into chat updates for the memberships of the user
 * concerned. Deactivation and reactivation share one handler, while deletion also dismisses the
 * user from groups.
 */
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { createAccounts } from '../account/accounts.ts';
import { createChats } from './chats.ts';
import { createMessages } from './messages.ts';

/** Tells the others in a chat what becomes of somebody's account: whether they answer, and who looks after a group. */
export function followAccounts({ service }: Pick<Platform, 'service'>) {
  const { tables } = service(createChats);
  const messages = service(createMessages);
  const accounts = service(createAccounts);

  function tell({ _id: user }: StoredUser) {
    for (const { chat: id } of tables.members.where('user', user)) {
      const chat = tables.chats.get(id);
      // Other people's groups get no update here, since a member's deactivation changes neither a
      // partner nor an owner there.
      if (chat?.type === 'direct' || chat?.owner === user) messages.tellUpdated(id, user);
    }
  }

  accounts.on('deactivated', tell);
  accounts.on('reactivated', tell);
  accounts.on('deleted', ({ _id: user }) => {
    for (const member of tables.members.where('user', user)) {
      // Skipping memberships already left keeps them from being dismissed again.
      if (member.left) continue;
      if (tables.chats.get(member.chat)?.type === 'group') messages.dismiss(member);
      messages.tellUpdated(member.chat, user);
    }
  });
}
