import type { Party } from '../../../protocol/connection.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { state, type Readable } from '../../../shared/state.ts';
import type { Shell } from '../../core/shell.ts';

export const LONGEST_MESSAGE = 1700;
const LONGEST_LOG = 1000;

export interface LogEntry {
  /** Counts the messages of this run. */
  number: number;
  from: Party;
  /** When it arrived. */
  date: number;
  chatMessage: string;
}

/** The chat among the members of a call. Nothing of it is stored. */
export interface ChatProvider {
  messageLog: Readable<LogEntry[]>;
  /** It enters the log when the server hands it back. */
  sendChatMessage(text: string): void;
}

/** How long glasses show a text, in ms. */
export function readingTime({ length }: string): number {
  return length >= 100 ? 13_000 : Math.max(3, Math.floor(length / 10) + 1) * 1000;
}

type Needs = Pick<Shell, 'broadcasts' | 'callControl' | 'platform' | 'toast'>;

export function createChatProvider({ broadcasts, callControl, platform, toast }: Needs): ChatProvider {
  const messageLog = state<LogEntry[]>([]);
  let received = 0;

  callControl.registerForMessage('chat');
  broadcasts.on('callControl:MESSAGE:chat', ({ from, body }) => {
    const text = fieldsOf(body).chatMessage;
    if (typeof text !== 'string' || !text) return;
    const chatMessage = text.slice(0, LONGEST_MESSAGE);
    if (platform.vuzix) return void toast.show({ text: chatMessage, delay: readingTime(chatMessage) });
    const entry = { number: ++received, from, date: Date.now(), chatMessage };
    messageLog.set([...messageLog.get(), entry].slice(-LONGEST_LOG));
  });
  broadcasts.on('callControl:callEnded', () => messageLog.set([]));

  return {
    messageLog,
    sendChatMessage: (chatMessage) =>
      callControl.sendCallMessage('chat', 'MESSAGE', { chatMessage, date: new Date() }),
  };
}
