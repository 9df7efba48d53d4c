import { DELETION_TIME, type Attachment } from '../../../../protocol/chat.ts';
import { timeOf } from '../rules.ts';
import type { Message } from '../view/thread.ts';

/** The ids of a chat, of a message in it, and of one of its files. */
export type AttachmentPlace = Record<'id' | 'message' | 'file', string>;

export const fileIdOf = ({ file }: Attachment) => (typeof file === 'string' ? file : (file?._id ?? ''));

export function attachmentAddress(server: string, { id, message, file }: AttachmentPlace) {
  const path = ['chats', id, 'messages', message, 'attachment', file].map(encodeURIComponent);
  return `${server}/api/${path.join('/')}`;
}

export function kindOf({ contentType }: Attachment) {
  const has = (word: string) => String(contentType).includes(word);
  if (has('audio') || has('voice')) return 'sound';
  return (['image', 'video', 'pdf'] as const).find(has) ?? 'file';
}

export const canForward = ({ _id, wasDeleted }: Message) => _id !== undefined && !wasDeleted;

/** `limit` is in minutes. */
export const canDelete = (
  message: Message,
  me: string | undefined,
  limit: number | null | undefined,
  now: number,
) =>
  canForward(message) &&
  message.from?._id === me &&
  (now - timeOf(message)) / 60_000 <= (limit ?? DELETION_TIME);

export function deliveryOf({ _id, metadata }: Message) {
  if (!_id) return 'waiting';
  const { userRead, userReceived } = metadata?.globalState ?? {};
  return userRead ? 'partnerRead' : userReceived ? 'partnerReceived' : 'serverReceived';
}
