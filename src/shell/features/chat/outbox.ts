import type { ChatReference, MessageRecord } from '../../../protocol/chat.ts';
import { state } from '../../../shared/state.ts';
import { uuid } from '../../../shared/uuid.ts';
import { HttpError } from '../../core/server/http.ts';
import type { Shell } from '../../core/shell.ts';
import { upload } from './upload.ts';

export interface Outgoing extends MessageRecord {
  chat: ChatReference;
  /** With these it leaves as an upload. */
  files?: readonly File[];
}

interface Letter {
  message: Outgoing;
  /** "doubtful" left on a line that was lost before the server confirmed it. */
  status: 'waiting' | 'sent' | 'doubtful';
}

type Needs = Pick<Shell, 'app' | 'broadcasts' | 'http' | 'logger' | 'socket' | 'toast'>;

const NEWEST_PAGE = { limit: 50, offset: 0 };

const isWorthRepeating = (error: unknown) =>
  !(error instanceof HttpError) || error.status === 0 || error.status >= 500;

/** What was written and isn't confirmed yet. It leaves in order, whenever there is a line. */
export function createOutbox(needs: Needs, emit: (message: MessageRecord) => void) {
  const { app, broadcasts, http, logger, socket, toast } = needs;
  const letters = state<readonly Letter[]>([]);
  let isRegistered = false;
  let turn = Promise.resolve();

  const drop = (id: string | undefined) =>
    letters.set(letters.get().filter(({ message }) => message.uuid !== id));
  const next = () =>
    isRegistered && !app.state.offline ? letters.get().find(({ status }) => status !== 'sent') : undefined;

  async function sendFiles(letter: Letter, files: readonly File[]) {
    const { chat, textContent, type = 'media', uuid } = letter.message;
    try {
      logger.dev(
        'Chat-Message with attachment sent.',
        await upload(http, { chat, files, textContent, type }),
      );
    } catch (error) {
      logger.error('Chat-Service:', error);
      if (isWorthRepeating(error)) return void (letter.status = 'waiting');
      toast.show({ text: 'directive.chat.error.notSent', type: 'error' });
    }
    drop(uuid);
  }

  /** A server may store the same message twice, so one that it has doesn't leave again. */
  async function settleDoubt(letter: Letter) {
    const { chat, uuid = '' } = letter.message;
    const page = await http
      .call('GET /api/chats/:id/messages', { id: chat._id, query: NEWEST_PAGE })
      .catch(() => undefined);
    if (next() !== letter) return;
    const id = page?.docs?.find((stored) => stored?.uuid === uuid)?._id;
    drop(uuid);
    if (id) broadcasts.send('chat:message:server:received', { uuid, id });
    else emit(letter.message);
  }

  async function sendAll() {
    for (let letter = next(); letter; letter = next()) {
      const { message, status } = letter;
      if (status === 'doubtful') await settleDoubt(letter);
      else {
        letter.status = 'sent';
        if (message.files) void sendFiles(letter, message.files);
        else emit(message);
      }
    }
  }

  function flush() {
    turn = turn.then(sendAll).catch(logger.error);
  }

  app.onEvent('register', () => {
    isRegistered = true;
    flush();
  });
  app.onEvent('online', flush);
  app.onEvent('disconnect', () => {
    isRegistered = false;
    for (const letter of letters.get()) {
      if (letter.status === 'sent' && !letter.message.files) letter.status = 'doubtful';
    }
  });
  socket.on('chat:message:server:received', (receipt) => drop(receipt?.uuid));
  broadcasts.on('AUTH:RESET', () => letters.set([]));

  return {
    letters,
    /** Gives it an id of its own and its time, and answers with it. */
    add(written: Outgoing): Outgoing {
      const { _id, type } = written.chat;
      const message = { ...written, chat: { _id, type }, uuid: uuid(), dateTime: Date.now() };
      letters.set([...letters.get(), { message, status: 'waiting' }]);
      flush();
      return message;
    },
  };
}
