import type { MessageMetadata, MessagePage, MessageRecord } from '../../../../protocol/chat.ts';

export interface Message extends MessageRecord {
  /** Stays as a notice for as long as its chat is open; the server has it no longer. */
  wasDeleted?: boolean;
}

/** What is loaded of a chat. */
export interface Thread {
  /** The oldest first, without a gap. */
  messages: readonly Message[];
  /** How many the server has. */
  count: number;
  /** It was opened in the middle, and doesn't reach the newest message yet. */
  isDetached?: boolean;
}

/** Where a page belongs: "around" an anchor opens a chat in the middle. */
export type Side = 'newest' | 'older' | 'newer' | 'around';

export type News =
  /** `asked` is the thread as it was when the page was asked for. */
  | ({ kind: 'page'; side: Side; asked: Thread } & MessagePage)
  | { kind: 'message'; message: Message }
  | { kind: 'confirmed'; uuid: string; id: string }
  | { kind: 'state'; id?: string; uuid?: string; metadata: MessageMetadata }
  | { kind: 'deleted'; id: string };

/** Stays the same when the server confirms the message. Anybody may choose any `uuid`, so the author is part of it. */
export const keyOf = ({ uuid, _id = '', from }: Message) => (uuid ? `${from?._id}/${uuid}` : _id);

const isStored = ({ _id, wasDeleted }: Message) => _id !== undefined && !wasDeleted;

/** How many of the server's messages are loaded: the offset of the next older page. */
export const offsetOf = ({ messages }: Pick<Thread, 'messages'>) => messages.filter(isStored).length;

export const hasOlder = (thread: Thread) => offsetOf(thread) < thread.count;

/** Finds a message's twin among these, by either of its ids. */
function finderIn(messages: readonly Message[]) {
  const byKey = new Map(messages.map((message) => [keyOf(message), message]));
  const byId = new Map(messages.map((message) => [message._id, message]));
  return (message: Message) => byKey.get(keyOf(message)) ?? (message._id ? byId.get(message._id) : undefined);
}

/** A server may have stored a repeated message twice. */
const once = (docs: Message[]) => [...new Map(docs.map((message) => [keyOf(message), message])).values()];

const progressOf = ({ metadata }: Message) =>
  metadata?.globalState?.userRead ? 2 : Number(metadata?.globalState?.userReceived === true);

function withNewest(thread: Thread, { docs, count, asked }: Extract<News, { kind: 'page' }>): Thread {
  const [known, inPage, wasKnown] = [finderIn(thread.messages), finderIn(docs), finderIn(asked.messages)];
  const start = docs[0] && known(docs[0]);
  const before = start ? thread.messages.slice(0, thread.messages.indexOf(start)) : [];
  // Older pages stay only when nothing is missing between them and this one, and none of them has changed.
  const fromStart = asked.messages.slice(before.length);
  const isSeamless =
    !asked.isDetached && asked.count - offsetOf({ messages: fromStart }) === count - docs.length;
  const older = isSeamless ? before.filter((message) => !inPage(message)) : [];
  const later = thread.messages.filter(
    (message) => !inPage(message) && !wasKnown(message)?._id && !older.includes(message),
  );
  const page = once(docs).map((message) => {
    const twin = known(message);
    if (!twin || twin.wasDeleted) return twin ?? message;
    // A page may be overtaken by the news that one of its messages was read.
    const { metadata } = progressOf(twin) > progressOf(message) ? twin : message;
    return { ...message, uuid: twin.uuid, metadata };
  });
  return { messages: [...older, ...page, ...later], count: count + offsetOf({ messages: later }) };
}

function withPage(thread: Thread, page: Extract<News, { kind: 'page' }>): Thread {
  const { side, docs, count, asked } = page;
  if (side === 'newest') return withNewest(thread, page);
  if (side === 'around') return { messages: once(docs), count, isDetached: docs.length < count };

  const known = finderIn(thread.messages);
  const isKnown = (message: Message) => known(message) !== undefined;
  if (side === 'newer') {
    const newer = once(docs.slice(docs.findLastIndex(isKnown) + 1));
    return { messages: [...thread.messages, ...newer], count, isDetached: newer.length > 0 };
  }
  // A deletion on the way has moved the page by one, and would leave a gap.
  if (asked.messages.some((message) => isStored(message) && known(message)?.wasDeleted)) return thread;
  const seam = docs.findIndex(isKnown);
  const older = once(seam < 0 ? docs : docs.slice(0, seam));
  // Nothing older means that all is here, whatever the server counts.
  if (older.length === 0 && !thread.isDetached) return { ...thread, count: offsetOf(thread) };
  return { ...thread, messages: [...older, ...thread.messages], count: Math.max(count, thread.count) };
}

function change(thread: Thread, isMeant: (message: Message) => boolean, changes: Partial<Message>): Thread {
  const place = thread.messages.findLastIndex(isMeant);
  const before = thread.messages[place];
  if (!before) return thread;
  const after = { ...before, ...changes };
  const count = thread.count + Number(isStored(after)) - Number(isStored(before));
  return { ...thread, messages: thread.messages.with(place, after), count };
}

/** Takes in whatever is heard about a chat, in any order and however often. */
export function merge(thread: Thread, news: News): Thread {
  switch (news.kind) {
    case 'page':
      return withPage(thread, news);
    case 'message': {
      const { message } = news;
      const twin = finderIn(thread.messages)(message);
      if (twin) return twin._id ? thread : change(thread, (one) => one === twin, message);
      const count = thread.count + Number(isStored(message));
      if (thread.isDetached && message._id) return { ...thread, count };
      return { ...thread, messages: [...thread.messages, message], count };
    }
    case 'confirmed': {
      const isMeant = ({ uuid, _id }: Message) => uuid === news.uuid && !_id;
      // A page that doesn't tell the `uuid` may have brought it already.
      if (!thread.messages.some(({ _id }) => _id === news.id))
        return change(thread, isMeant, { _id: news.id });
      return { ...thread, messages: thread.messages.filter((message) => !isMeant(message)) };
    }
    case 'state': {
      const { id, uuid, metadata } = news;
      return change(thread, (one) => Boolean((id && one._id === id) || (uuid && one.uuid === uuid)), {
        metadata,
      });
    }
    case 'deleted':
      return change(thread, ({ _id }) => _id === news.id, {
        wasDeleted: true,
        textContent: '',
        attachments: [],
      });
  }
}
