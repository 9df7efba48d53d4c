/*
 * Handles what clients send over the live connection: messages, progress on messages they got, and
 * typing. The bodies are untyped, so the handlers read them through `fieldsOf` and `textOf`, and
 * content is built anew from accepted fields instead of being stored as sent. A message goes
 * through `store`, which builds its content, checks the membership and hands it to
 * `messages.post`. Events from users without the chat feature are dropped without an answer.
 */
import { CHAT_EVENTS, LONGEST_MESSAGE } from '../../../src/protocol/chat.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import type { LiveFamily } from '../../core/live.ts';
import type { StoredUser } from '../../core/records.ts';
import { createChats } from './chats.ts';
import { createMessages, LONGEST_ID, type Content } from './messages.ts';
import { memberId } from './table.ts';

const MOST_IDS = 500;

/**
 * The event ending in `state` stands for "seen", which removes the notification, whereas "read"
 * keeps it and flags it as read.
 */
const PROGRESS = [
  ['chat:message:user:received', 'received'],
  ['chat:message:user:state', 'seen'],
  ['chat:message:user:read', 'read'],
] as const;

type Body = Record<string, unknown>;

/**
 * Clients can send two kinds of event, and the text must equal the one in `CHAT_EVENTS`, so no
 * free text gets in as an event.
 */
function eventOf({ textContent, metadata }: Body): Content | undefined {
  const { eventType, callID: call } = fieldsOf(metadata);
  if (eventType !== 'left_chat' && eventType !== 'call_invite') return undefined;
  if (textContent !== CHAT_EVENTS[eventType]) return undefined;
  const callID = {
    callID: textOf(fieldsOf(call).callID, LONGEST_ID),
    defaultInvitationID: textOf(fieldsOf(call).defaultInvitationID, LONGEST_ID),
  };
  return {
    type: 'event',
    textContent: CHAT_EVENTS[eventType],
    attachments: [],
    metadata: eventType === 'call_invite' ? { eventType, callID } : { eventType },
  };
}

/**
 * A body without a type counts as text. Blank text is refused, but accepted text keeps its outer
 * spaces.
 */
function plainTextOf({ type = 'text', textContent }: Body): Content | undefined {
  const text = textOf(textContent);
  if (type !== 'text' || !text.trim() || text.length > LONGEST_MESSAGE) return undefined;
  return { type, textContent: text, attachments: [], metadata: {} };
}

export const chatting: LiveFamily = (live, { presence, service }) => {
  const chats = service(createChats);
  const messages = service(createMessages);
  const { tables } = chats;

  /** Copies the stored message. If the client could name the files, it could name anybody's. */
  function forwardedOf({ metadata }: Body, user: StoredUser): Content | undefined {
    const original = tables.messages.get(textOf(fieldsOf(metadata).originalMessage));
    // Membership is checked in the chat the original stands in, so nobody can forward from a chat
    // they have left.
    if (!original || original.type === 'event' || !chats.memberOf(original.chat, user._id)) return undefined;
    const { _id: originalMessage, type, textContent, attachments } = original;
    return { type, textContent, attachments, isForwarded: true, metadata: { originalMessage } };
  }

  function store(chat: string, body: Body, user: StoredUser, uuid: string) {
    // Read from the table and not through `memberOf`, which would hide the row of somebody who has
    // left and still has a farewell to post.
    const member = tables.members.get(memberId(chat, user._id));
    const written = body.type === 'event' ? eventOf(body) : plainTextOf(body);
    // Forwarding takes precedence over the body's type, and text sent along with it is ignored.
    const content = body.isForwarded === true ? forwardedOf(body, user) : written;
    if (!member || !content) return undefined;

    const takesLeave = content.metadata.eventType === 'left_chat';
    if (takesLeave ? !member.mayTakeLeave : member.left) return undefined;
    // Used up before posting, so a second farewell is refused.
    if (takesLeave) tables.members.save({ ...member, mayTakeLeave: false });
    return messages.post(chat, user, { ...content, uuid });
  }

  live.known('chat:message', (sent, { user }, client) => {
    if (!user || !chats.hasChat(user)) return;
    const body = fieldsOf(sent.body);
    const uuid = textOf(body.uuid, LONGEST_ID);
    const chat = textOf(fieldsOf(body.chat)._id);
    // A client that missed the receipt can send again under the same uuid: `sentAs` finds the
    // stored message, nothing is posted twice, and the receipt goes out once more.
    const message = messages.sentAs(uuid, user) ?? store(chat, body, user, uuid);
    if (message && uuid) client.emit('chat:message:server:received', { uuid, id: message._id });
    // A member whose content was refused gets no answer; this one is for senders who aren't in the
    // chat.
    if (!message && !chats.memberOf(chat, user._id)) client.emit('chat:closed', { chat });
  });

  for (const [event, progress] of PROGRESS) {
    live.known(event, ({ body }, { user }) => {
      if (!user || !chats.hasChat(user) || !Array.isArray(body)) return;
      // Ids beyond the first 500 are ignored. Repeats do no harm, as `mark` skips messages already
      // read and those without a state for this user.
      for (const id of body.slice(0, MOST_IDS)) messages.mark(textOf(id), user._id, progress);
    });
  }

  live.known('chat:message:user:typing', (sent, { user }) => {
    const body = fieldsOf(sent.body);
    const chat = textOf(body.chat);
    if (!user || !chats.hasChat(user) || !chats.memberOf(chat, user._id)) return;
    // Anything but a literal true counts as having stopped typing.
    const notice = { chat, user: user.name, typing: body.typing === true };
    for (const { _id, email } of chats.readersOf(chat)) {
      if (_id !== user._id) presence.send(email, 'chat:message:user:typing', notice);
    }
  });
};
