import { randomUUID } from 'node:crypto';
import { setImmediate as nextTurn } from 'node:timers/promises';

import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { dateIn } from '../../core/time.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createChats, metadataOf } from './chats.ts';
import { filesOf, memberId, saveMessage, type Member, type StoredMessage } from './table.ts';

export type Content = Omit<StoredMessage, '_id' | 'chat' | 'from' | 'origin' | 'states' | 'dateTime'>;

/** In characters, for the id that a client gives a message. */
export const LONGEST_ID = 100;

/** "seen" is read as it arrived, so that there was never anything to notify of. */
export type Progress = 'received' | 'read' | 'seen';

type Needs = Pick<Platform, 'notifications' | 'presence' | 'records' | 'service'>;

const READ_IN_A_STEP = 100;
const REMOVED_IN_A_STEP = 100;

const originOf = (uuid: string | undefined, author: StoredUser) =>
  uuid ? `${author._id}/${uuid}` : undefined;

/** The life of a message: stored, delivered, read, taken back. */
export function createMessages({ notifications, presence, records, service }: Needs) {
  const chats = service(createChats);
  const fileStore = service(createFileStore);
  const { messages, members, unread, uses } = chats.tables;
  /** The members after a long absence, whose messages are still being marked read. */
  const catchingUp = new Map<string, Promise<void>>();

  function post(chat: string, author: StoredUser, content: Content): StoredMessage {
    const recipients = chats.readersOf(chat).filter(({ _id }) => _id !== author._id);
    const states = recipients.map(({ _id }) => ({ user: _id, received: false, read: false }));
    const uuid = content.uuid || undefined;
    const ids = { _id: randomUUID(), uuid, origin: originOf(uuid, author) };
    const message = { ...content, ...ids, chat, from: author._id, dateTime: dateIn(0), states };
    const delivered = chats.asMessage(message);
    const { _id, from, type, textContent, attachments } = delivered;
    const msg = { _id, chat: delivered.chat, from, type, textContent, attachments };

    records.together(() => {
      const told = recipients.map((recipient, place) => {
        presence.send(recipient.email, 'chat:message', delivered);
        const notification = type === 'event' ? undefined : notifications.notify(recipient, 'chat', { msg });
        return { ...states[place]!, notification };
      });
      saveMessage(chats.tables, { ...message, states: told });
    });
    return message;
  }

  /** Tells the author when the message is now delivered to all, or read by all. */
  function changeStates(message: StoredMessage, states: StoredMessage['states']) {
    const { _id: id, uuid, chat, from } = message;
    const metadata = metadataOf(messages.save({ ...message, states }));
    const isSame = JSON.stringify(metadata) === JSON.stringify(metadataOf(message));
    const author = chats.memberOf(chat, from) && records.users.get(from);
    if (author && !isSame)
      presence.send(author.email, 'chat:message:user:state', { chat, id, uuid, metadata });
  }

  function mark(id: string, user: string, progress: Progress) {
    const message = messages.get(id);
    const own = message?.states.find((state) => state.user === user);
    if (!message || !own || own.read) return;
    const read = progress !== 'received';
    changeStates(
      message,
      message.states.map((state) => (state === own ? { ...own, received: true, read } : state)),
    );
    if (!read) return;
    unread.remove(`${id}/${user}`);
    const notification = records.notifications.get(own.notification ?? '');
    if (notification && progress === 'seen') records.notifications.remove(notification._id);
    else if (notification) records.notifications.save({ ...notification, is_read: true });
  }

  function tellClosed({ chat, user }: Member) {
    const member = records.users.get(user);
    if (!member) return;
    presence.send(member.email, 'chat:closed', { chat });
    notifications.takeBack(
      member,
      ({ category, metadata }) => category === 'chat' && metadata.msg?.chat?._id === chat,
    );
  }

  const unreadOf = (chat: string, user: string) => unread.where('member', memberId(chat, user));

  /** The newest at once and the others in steps: thousands would hold up the reader, and every call. */
  function markChatRead(chat: string, user: string) {
    const member = memberId(chat, user);
    const waiting = unreadOf(chat, user);
    const step = () =>
      records.together(() => {
        for (const { message } of waiting.splice(-READ_IN_A_STEP)) mark(message, user, 'read');
      });
    step();
    if (waiting.length === 0 || catchingUp.has(member)) return;
    const finish = async () => {
      while (waiting.length > 0) await nextTurn().then(step);
    };
    catchingUp.set(
      member,
      finish()
        .catch(console.error)
        .finally(() => catchingUp.delete(member)),
    );
  }

  /** Takes it out of the records, and tells which of its files stand in no other message. */
  function erase(message: StoredMessage): string[] {
    messages.remove(message._id);
    for (const { user, notification } of message.states) {
      unread.remove(`${message._id}/${user}`);
      if (notification) records.notifications.remove(notification);
    }
    for (const file of filesOf(message)) uses.remove(`${message._id}/${file}`);
    return filesOf(message).filter((file) => uses.count('file', file) === 0);
  }

  async function remove(gone: StoredMessage[]) {
    let files: string[] = [];
    records.together(() => {
      files = gone.flatMap(erase);
    });
    await Promise.all(files.map(fileStore.remove));
  }

  /** Removes a chat in steps, as thousands of messages would hold up every call. The chat itself goes last. */
  async function removeChat(id: string) {
    for (;;) {
      const some = messages.latest('chat', id, REMOVED_IN_A_STEP);
      if (some.length === 0) break;
      await remove(some);
      await nextTurn();
    }
    chats.tables.chats.remove(id);
  }

  // The process may have ended while it removed a chat: only such a chat has no members at all.
  for (const { _id } of chats.tables.chats.all()) {
    if (members.count('chat', _id) === 0) removeChat(_id).catch(console.error);
  }

  return {
    post,
    /** The message that its author has sent before under this id. */
    sentAs(uuid: string | undefined, author: StoredUser) {
      const origin = originOf(uuid, author);
      return origin ? messages.where('origin', origin)[0] : undefined;
    },
    mark,
    markChatRead,
    /** Resolves when what these members have opened, or all of them, counts as read. */
    caughtUp: (ids = [...catchingUp.keys()]) => Promise.all(ids.flatMap((id) => catchingUp.get(id) ?? [])),
    tellClosed,
    /** Tells the members of a changed group, but for the one who changed it. */
    tellUpdated(chat: string, author?: string) {
      for (const { _id, email } of chats.readersOf(chat)) {
        if (_id !== author) presence.send(email, 'chat:updated', { chat });
      }
    },
    /** Takes somebody out of a chat. Its messages no longer wait to be read by them. */
    dismiss(member: Member, { mayTakeLeave = false } = {}) {
      members.save({ ...member, left: dateIn(0), mayTakeLeave });
      tellClosed(member);
      for (const { _id, message: id } of unreadOf(member.chat, member.user)) {
        unread.remove(_id);
        const message = messages.get(id);
        if (message)
          changeStates(
            message,
            message.states.filter(({ user }) => user !== member.user),
          );
      }
    },
    remove,
    removeChat,
  };
}
