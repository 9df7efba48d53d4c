import type { MessageRecord } from '../../../../protocol/chat.ts';
import { searchable } from '../../../../shared/rules/searchable.ts';
import { quoteOf } from '../../../../shared/texts/texts.ts';
import type { Texts } from '../../../core/texts/texts.ts';
import { timeOf, type Chat } from '../rules.ts';

interface Viewer {
  me: string | undefined;
  activeChat: string | null;
  search: string;
  isSelected?(chat: Chat): boolean | undefined;
}

/** What people know of a chat and its last message. The viewer's own name is in every chat, and finds none. */
function wordsOf({ name, description, participants, message }: Chat, me: string | undefined, t: Texts['t']) {
  const { type, textContent, attachments } = message ?? {};
  return [
    name,
    description,
    ...participants.flatMap(({ user }) => (user && user._id !== me ? [user.name, user.email] : [])),
    message && lastLine(message, t),
    type === 'event' ? '' : textContent,
    ...(attachments ?? []).map((attachment) => attachment.filename ?? attachment.name),
  ].join('\n');
}

/** The latest first. A direct chat that one has only looked into is no conversation yet. */
export const listed = (
  chats: readonly Chat[],
  { me, activeChat, search, isSelected }: Viewer,
  t: Texts['t'],
): Chat[] => {
  const wanted = searchable(search.trim());
  return chats
    .filter(
      (chat) =>
        chat._id !== activeChat &&
        (chat.type === 'group' || chat.message || chat.owner?._id !== me || isSelected?.(chat)),
    )
    .filter((chat) => !wanted || searchable(wordsOf(chat, me, t)).includes(wanted))
    .toSorted((one, other) => timeOf(other.message) - timeOf(one.message));
};

/** Only these carry a text key; what people have typed is never translated. */
export const eventLine = ({ textContent = '', from }: MessageRecord, t: Texts['t']) =>
  t<string>(textContent, { user: from?.name || t('directive.chat.deletedUser') });

export function lastLine(message: MessageRecord, t: Texts['t']): string {
  const { type = 'text', textContent = '', from } = message;
  const author = from?.name || t('directive.chat.deletedUser');
  if (type === 'event') return eventLine(message, t);
  return type === 'text'
    ? quoteOf(author, textContent)
    : `${author} ${t(`directive.chat.list.message.type.${type}`)}`;
}

/**
 * The writing direction of a chat's last line, so that a long one is cut off at its end. What isn't a text is told in
 * the reader's own language.
 */
export function directionOf({ type = 'text', textContent = '' }: MessageRecord) {
  if (type !== 'text') return undefined;
  return /^\P{L}*[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(textContent) ? 'rtl' : 'ltr';
}
