import type { Author, ChatReference, MessageRecord } from '../../../protocol/chat.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { pause } from '../../../shared/pause.ts';
import { deliver } from '../../../shared/requests/deliver.ts';
import { dataOf, isGone, isRefusal, statusOf } from '../../../shared/requests/RequestError.ts';
import { serverNow } from '../../../shared/serverClock.ts';
import { state } from '../../../shared/state.ts';
import { uuid as newId } from '../../../shared/uuid.ts';
import type { Shell } from '../../core/shell.ts';
import { createChatService, OUTBOX } from './chatService.ts';
import { isSound } from './rules.ts';
import { upload } from './upload.ts';
import { createDrafts } from './writing/drafts.ts';

export interface Outgoing extends MessageRecord {
  chat: ChatReference;
  /** The files of a message. It is then sent as an upload. */
  files?: readonly File[];
}

interface Written extends Outgoing {
  uuid: string;
  from: Author;
}

/** A message that waits to be sent. It is never changed, only replaced. */
export interface Letter {
  message: Written;
  /** The name of the chat, for when the chat is gone. */
  name?: string;
  /** "doubtful" left without being confirmed; "refused" is for its author to send again or to give up. */
  status: 'waiting' | 'sent' | 'doubtful' | 'refused';
  /** How often the message was sent over this line, and not confirmed. */
  silences: number;
}

type Needs = Pick<
  Shell,
  'auth' | 'broadcasts' | 'http' | 'keptWork' | 'line' | 'logger' | 'service' | 'socket' | 'texts' | 'toast'
>;

/** In ms. */
const PATIENCE = 10_000;
const SHORTEST_REST = 5000;
const LONGEST_REST = 60_000;
const READING_TIME = 10_000;
const LONGEST_TURN = 5000;

const MOST_SILENCES = 3;

/** The share of the progress bar that stands for the upload; the rest stands for the server's work. */
const UPLOAD_SHARE = 0.9;

const PEEK = { limit: 50, offset: 0, peek: true } as const;

/**
 * Whether the server refuses the message itself. With 401 only the sign-in has ended, and the message can go out later.
 */
const isRefused = (error: unknown) => isRefusal(error) && statusOf(error) !== 401;

/**
 * Not every server tells the `uuid` of an upload. A recording or a photo then has a name that nothing else has; any other
 * file rather comes twice than never.
 */
const isSame = ({ uuid, attachments }: MessageRecord, { files, type, ...message }: Written) =>
  uuid || !files || !type
    ? uuid === message.uuid
    : files.every(({ name }) => attachments?.some((attachment) => attachment?.filename === name));

/** What was written and isn't confirmed yet. It leaves in order whenever there is a line, also after a reload. */
export function createOutbox(needs: Needs) {
  const { auth, broadcasts, http, keptWork, line, logger, service, socket, texts, toast } = needs;
  const { activeChat, chats } = service(createChatService);
  const drafts = service(createDrafts);
  const letters = state<readonly Letter[]>([]);
  /** The upload that is under way, from 0 to 100. */
  const progress = state<{ chat: string; percent: number } | null>(null);
  const uploads = new Map<string, AbortController>();
  /** By the chat: none waits for another. */
  const turns = new Map<string, Promise<void>>();
  let rest = SHORTEST_REST;
  let resting: ReturnType<typeof setTimeout> | undefined;

  function put(next: readonly Letter[]) {
    letters.set(next);
    if (next.length > 0) keptWork.keep(OUTBOX, { letters: next });
    else keptWork.drop(OUTBOX);
  }

  const holds = (letter: Letter) => letters.get().includes(letter);
  /** The messages of the chat that wait, without those that only tell of an event. */
  const lettersTo = (id: string) =>
    letters.get().filter(({ message: { chat, type } }) => chat._id === id && type !== 'event');
  const find = (id: string | undefined) => letters.get().find(({ message }) => message.uuid === id);

  function change(letter: Letter, changes: Partial<Letter>) {
    const changed = { ...letter, ...changes };
    put(letters.get().map((one) => (one === letter ? changed : one)));
    return changed;
  }

  function drop(letter: Letter | undefined) {
    if (!letter) return;
    uploads.get(letter.message.uuid)?.abort();
    put(letters.get().filter((one) => one !== letter));
  }

  function restore() {
    const { letters: kept = [] } = keptWork.find<{ letters: Letter[] }>(OUTBOX) ?? {};
    letters.set(kept.map((one) => (one.status === 'sent' ? { ...one, status: 'doubtful' } : one)));
  }

  function tellLoss(name = '', text = '') {
    const lost = { name, text: text || texts.t<string>('directive.chat.attachment') };
    toast.show({ text: texts.t('directive.chat.error.refused', lost), type: 'error', delay: READING_TIME });
  }

  /** Marks a message as not sent. It stays in its chat as long as the chat can be opened. */
  function refuse(letter: Letter, isClosed = false, detail?: unknown) {
    const { chat, files, textContent, type } = letter.message;
    const isOpen = activeChat.get() === chat._id;
    // A message that only tells of an event is dropped without a word.
    if (type === 'event') return drop(letter);
    if (isClosed && !isOpen) {
      drop(letter);
      return tellLoss(letter.name, textContent);
    }
    if (isClosed || !files) {
      change(letter, { status: 'refused' });
      if (!isOpen) tellLoss(letter.name, textContent);
      return;
    }
    const reason = typeof detail === 'string' ? ` (${detail})` : '';
    const text = texts.t(type ? 'directive.chat.error.notSent' : 'general.label.error') + reason;
    toast.show({ text, type: 'error' });
    if (type) return void change(letter, { status: 'refused' });
    // One of several files may be the reason, and can be taken out of the draft.
    drop(letter);
    drafts.giveBack(chat._id, { text: textContent ?? '', files });
  }

  function fail(letter: Letter, error: unknown) {
    logger.error('Chat-Service:', error);
    const isClosed = isGone(error);
    if (isClosed) chats.refresh();
    refuse(letter, isClosed, fieldsOf(dataOf(error)).detail);
  }

  function confirm({ message }: Letter, stored: MessageRecord) {
    const { _id: id = '' } = stored;
    // The server may have announced the stored message over a dead line, so it is shown from here.
    if (message.files) broadcasts.send('chat:message', stored);
    broadcasts.send('chat:message:server:received', { uuid: message.uuid, id });
    drop(find(message.uuid));
  }

  /** The message as the server has it: one that it has doesn't leave again, for it may store the same twice. */
  async function findStored(message: Written, signal?: AbortSignal): Promise<MessageRecord | undefined> {
    const request = { id: message.chat._id, query: PEEK, signal };
    const page = await http.call('GET /api/chats/:id/messages', request);
    return page?.docs?.find((one) => one?._id && isSame(one, message));
  }

  /** False when nobody knows whether they have arrived. */
  async function sendFiles(letter: Letter, files: readonly File[]): Promise<boolean> {
    const { chat, textContent, type, uuid } = letter.message;
    const life = new AbortController();
    const sent = change(letter, { status: 'sent' });
    uploads.set(uuid, life);
    try {
      const follow = (percent: number) => progress.set({ chat: chat._id, percent: UPLOAD_SHARE * percent });
      const stored = await deliver(
        (signal) => upload(http, { chat, files, textContent, type, uuid }, signal, follow),
        { line, find: (signal) => findStored(letter.message, signal), signal: life.signal },
      );
      logger.dev('Chat-Message with attachment sent.', stored);
      if (isSound(stored) && stored._id) confirm(sent, stored);
      else drop(sent);
    } catch (error) {
      if (!holds(sent)) return true;
      if (!isRefused(error)) {
        logger.error('Chat-Service:', error);
        change(sent, { status: 'doubtful' });
        flushLater();
        return false;
      }
      fail(sent, error);
    } finally {
      uploads.delete(uuid);
      progress.set(null);
    }
    return true;
  }

  function sendText(letter: Letter) {
    const { from } = letter.message;
    const sent = change(letter, { status: 'sent' });
    socket.emit('chat:message', { from, body: letter.message });
    setTimeout(() => {
      if (!holds(sent)) return;
      change(sent, { status: 'doubtful', silences: sent.silences + 1 });
      flush();
    }, PATIENCE);
  }

  async function hasArrived(letter: Letter) {
    const { message } = letter;
    const stored = await findStored(message).catch((error: unknown) => {
      // The message tells that the person has left the chat, so they can't read there any more.
      if (message.type !== 'event') throw error;
    });
    if (stored && holds(letter)) confirm(letter, stored);
    return stored !== undefined;
  }

  /**
   * Sends what waits in a chat, one after the other: a text doesn't overtake the photo that it is about. It may be
   * urgent, though, and a video may take minutes.
   */
  async function sendTo(id: string) {
    const isNext = ({ message: { chat }, status }: Letter) =>
      chat._id === id && (status === 'waiting' || status === 'doubtful');
    const next = () => (line.isUp.get() ? letters.get().find(isNext) : undefined);
    for (let letter = next(); letter; letter = next()) {
      const { message, silences, status } = letter;
      try {
        if (status === 'doubtful' && (await hasArrived(letter))) continue;
        if (next() !== letter) continue;
        if (silences >= MOST_SILENCES) refuse(letter);
        else if (!message.files) sendText(letter);
        else {
          const isLong = pause(LONGEST_TURN).then(() => true);
          if (!(await Promise.race([sendFiles(letter, message.files), isLong]))) return;
        }
      } catch (error) {
        if (!holds(letter)) continue;
        if (!isRefused(error)) return flushLater();
        fail(letter, error);
      }
    }
  }

  function flush() {
    for (const id of new Set(letters.get().map(({ message }) => message.chat._id))) {
      const turn = (turns.get(id) ?? Promise.resolve()).then(() => sendTo(id)).catch(logger.error);
      turns.set(id, turn);
    }
  }

  function flushNow() {
    rest = SHORTEST_REST;
    flush();
  }

  function flushLater() {
    if (resting) return;
    resting = setTimeout(() => {
      resting = undefined;
      flush();
    }, rest);
    rest = Math.min(LONGEST_REST, 2 * rest);
  }

  line.onBack(() => {
    if (letters.get().length === 0) restore();
    // These messages, or their confirmations, may have got lost with the former line.
    for (const letter of letters.get()) {
      const hasLeft = letter.status === 'sent' || letter.status === 'doubtful';
      if (hasLeft && !letter.message.files) change(letter, { status: 'doubtful', silences: 0 });
    }
    flushNow();
  });
  line.isUp.watch(flushNow);
  socket.on('chat:message:server:received', (receipt) => drop(find(receipt?.uuid)));
  broadcasts.on('AUTH:RESET', () => {
    for (const life of uploads.values()) life.abort();
    letters.set([]);
  });
  restore();
  flush();

  return {
    letters,
    progress,
    /**
     * Gives the message an id of its own and its time, and returns it as it leaves: that says nothing of its delivery.
     */
    sendChatMessage(written: Outgoing): MessageRecord {
      const { _id: author, email, name } = auth.getCurrentUser();
      const { _id, type, name: chatName } = written.chat;
      const message = {
        ...written,
        chat: { _id, type },
        from: { _id: author, email, name },
        uuid: newId(),
        dateTime: serverNow(),
      };
      put([...letters.get(), { message, name: chatName, status: 'waiting', silences: 0 }]);
      flush();
      return message;
    },
    tryAgain(letter: Letter) {
      if (holds(letter)) change(letter, { status: 'doubtful', silences: 0 });
      flushNow();
    },
    giveUp: (letter: Letter) => drop(find(letter.message.uuid)),
    /** Nobody can write there any longer, nor open the chat once it has been left. */
    close(chat: string, name?: string) {
      for (const letter of lettersTo(chat)) refuse(letter, true);
      if (activeChat.get() === chat) return;
      const { text, files } = drafts.of(chat).get();
      drafts.drop(chat);
      if (text.trim() || files.length > 0) tellLoss(name, text);
    },
    /** Drops what waits in the chat, because the person has seen that it wasn't sent. */
    forget(chat: string) {
      for (const letter of lettersTo(chat)) drop(letter);
      drafts.drop(chat);
    },
  };
}
