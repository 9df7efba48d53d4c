import type { PageQuery } from '../../../../protocol/chat.ts';
import { isRefusal } from '../../../../shared/requests/RequestError.ts';
import { state } from '../../../../shared/state.ts';
import type { Shell } from '../../../core/shell.ts';
import { createChatActions } from '../chatActions.ts';
import { createChatService } from '../chatService.ts';
import { createOutbox } from '../outbox.ts';
import type { Chat } from '../rules.ts';
import {
  hasOlder,
  keyOf,
  merge,
  offsetOf,
  type Message,
  type News,
  type Side,
  type Thread,
} from './thread.ts';

export interface Reading {
  thread: Thread;
  status: 'loading' | 'ready' | 'failed';
  /** The key of the first message that is drawn; null while the newest ones are. */
  start: string | null;
  /** What arrived while the reader was scrolled away and in another window. */
  unread: number;
  /** Where the view is asked to scroll; a new record for each request. */
  goal: { message: string | null };
}

export type Conversation = ReturnType<typeof createConversation>;

type Needs = Pick<Shell, 'app' | 'broadcasts' | 'dialogs' | 'line' | 'logger' | 'service' | 'toast'>;

const STEP = 10;

export const pageSizeFor = (height: number) => Math.max(50, Math.round((2 * height) / 84));

function startOf({ thread: { messages }, start }: Pick<Reading, 'thread' | 'start'>, pageSize: number) {
  const place = start === null ? -1 : messages.findIndex((message) => keyOf(message) === start);
  return place < 0 ? Math.max(0, messages.length - pageSize) : place;
}

/** An open chat's messages, and the window of them that is drawn. */
export function createConversation(needs: Needs, chat: Pick<Chat, '_id' | 'anchor'>, dialog?: number) {
  const { app, broadcasts, dialogs, line, logger, service, toast } = needs;
  const { chats, setActiveChat, getActiveChat, isSeen, tellRead } = service(createChatService);
  const { letters } = service(createOutbox);
  const { getChatMessages } = service(createChatActions);
  const reading = state<Reading>({
    thread: { messages: [], count: 0 },
    status: 'loading',
    start: null,
    unread: 0,
    goal: { message: null },
  });
  let pageSize = pageSizeFor(0);
  let isScrolledAway = () => false;
  let question: AbortController | undefined;

  const update = (changes: Partial<Reading>) => reading.set({ ...reading.get(), ...changes });
  const take = (news: News) => {
    const thread = merge(reading.get().thread, news);
    // A reader who catches up brings news of thousands of messages that aren't loaded.
    if (thread !== reading.get().thread) update({ thread });
  };
  const isDetached = () => reading.get().thread.isDetached === true;
  const keyAt = (place: number) => {
    const message = reading.get().thread.messages[place];
    return message ? keyOf(message) : null;
  };
  /** The window stays where it is, whatever comes after it. */
  const holdWindow = () => update({ start: keyAt(startOf(reading.get(), pageSize)) });

  async function load(side: Side, query: PageQuery) {
    question?.abort();
    const { signal } = (question = new AbortController());
    const asked = reading.get().thread;
    try {
      const page = await getChatMessages(chat, query, signal);
      if (!query.peek) tellRead(page.docs);
      const thread = merge(reading.get().thread, { ...page, kind: 'page', side, asked });
      update({ thread, status: 'ready' });
      return true;
    } catch (error) {
      if (signal.aborted) return false;
      logger.error('Chat:', error);
      // The person may no longer be in the chat. The list of chats knows, and the screen says so.
      if (isRefusal(error)) chats.refresh();
      else toast.show({ text: 'general.label.error', type: 'error' });
      if (reading.get().status === 'loading') update({ status: 'failed' });
      return false;
    } finally {
      if (!signal.aborted) question = undefined;
    }
  }

  const loadNewest = (peek?: true) => load('newest', { limit: pageSize, offset: 0, peek });
  const activate = () => setActiveChat(chat._id, () => !dialog || dialogs.isInFront(dialog));
  const isBehind = () => Boolean(chats.find(chat._id)?.unreadMessages);

  /** With the newest page the server marks what came meanwhile as read. */
  function catchUp() {
    if (!isBehind()) return void loadNewest();
    activate();
    void loadNewest().then(chats.refresh);
  }

  function scrollToLatest() {
    update({ start: null, unread: 0, goal: { message: null } });
    if (isDetached()) catchUp();
  }

  /** Whoever reads far above has the button for the latest. Without a line the page comes with the next one. */
  function lookAgain() {
    if (isBehind() && !isDetached() && line.isUp.get() && isSeen(chat._id)) catchUp();
  }

  async function loadFirst() {
    update({ status: 'loading' });
    const { anchor } = chat;
    if (!anchor) return void (await loadNewest());
    if (!(await load('around', { limit: pageSize, anchor }))) return;
    const place = reading.get().thread.messages.findIndex(({ _id }) => _id === anchor);
    if (place < 0) return scrollToLatest();
    update({ start: keyAt(Math.max(0, place - Math.round(pageSize / 2))), goal: { message: keyAt(place) } });
  }

  function receive(message: Message) {
    if (message.chat?._id !== chat._id) return;
    const { messages } = reading.get().thread;
    // An upload of one's own comes back when it is stored, and is no news.
    const isKnown = messages.some((one) => keyOf(one) === keyOf(message));
    const stays = isScrolledAway() && (isKnown || !isSeen(chat._id));
    if (stays) holdWindow();
    take({ kind: 'message', message });
    if (!stays) scrollToLatest();
    else if (!isKnown) update({ unread: reading.get().unread + 1 });
  }

  function loadBeyond(side: 'older' | 'newer') {
    const { thread } = reading.get();
    const anchor = thread.messages.at(side === 'older' ? 0 : -1)?._id;
    if (question) return;
    holdWindow();
    if (thread.isDetached && anchor) void load(side, { limit: pageSize, anchor });
    else if (side === 'older' && hasOlder(thread))
      void load(side, { offset: offsetOf(thread), limit: pageSize });
  }

  return {
    reading,
    loadFirst,
    scrollToLatest,
    windowOf(now: Reading) {
      const start = startOf(now, pageSize);
      const messages = now.thread.messages.slice(start, start + pageSize);
      return { messages, isLatest: start + pageSize >= now.thread.messages.length && !now.thread.isDetached };
    },
    /** The reader has come near an end of the window: it moves on, or more is loaded for its next move. */
    move(direction: 'up' | 'down') {
      const start = startOf(reading.get(), pageSize);
      const last = Math.max(0, reading.get().thread.messages.length - pageSize);
      if (direction === 'up') {
        if (start === 0) loadBeyond('older');
        else update({ start: keyAt(Math.max(0, start - STEP)) });
      } else if (start + STEP < last) update({ start: keyAt(start + STEP), unread: 0 });
      else {
        update({ start: null, unread: 0 });
        if (start >= last && reading.get().thread.isDetached) loadBeyond('newer');
      }
    },
    showOwn(message: Message) {
      take({ kind: 'message', message });
      scrollToLatest();
    },
    showDeleted: (id: string) => take({ kind: 'deleted', id }),
    /** Lasts until the signal ends. */
    open(view: { height: number; isScrolledAway(): boolean }, signal: AbortSignal) {
      const life = { signal };
      pageSize = pageSizeFor(view.height);
      ({ isScrolledAway } = view);
      activate();
      for (const { message } of letters.get()) {
        if (message.chat._id === chat._id) take({ kind: 'message', message });
      }
      app.onEvent('focus', lookAgain, life);
      document.addEventListener('visibilitychange', lookAgain, life);
      for (const sight of [dialogs.open, dialogs.asking])
        signal.addEventListener('abort', sight.watch(lookAgain));
      broadcasts.on('chat:message', receive, life);
      broadcasts.on('chat:message:server:received', (news) => take({ ...news, kind: 'confirmed' }), life);
      broadcasts.on('chat:message:user:state', (news) => take({ ...news, kind: 'state' }), life);
      broadcasts.on('chat:message:deleted', ({ _id }) => take({ kind: 'deleted', id: _id }), life);
      // What came meanwhile is read only by somebody who looks.
      const loadMissed = () => isDetached() || void loadNewest(isSeen(chat._id) ? undefined : true);
      broadcasts.on('chat:initialized', loadMissed, life);
      signal.addEventListener('abort', () => {
        question?.abort();
        if (getActiveChat() === chat._id) setActiveChat(null);
      });
      void loadFirst();
    },
  };
}
