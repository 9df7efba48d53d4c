import type { CallMessageMethod } from '../../../protocol/calls.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { Line } from '../../../shared/line.ts';
import { uuid } from '../../../shared/uuid.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Socket } from '../server/socket.ts';
import { onBackInCall } from './backInCall.ts';
import type { CallFacts } from './callState.ts';

export interface LastingMessages {
  /**
   * Sends a message to every member, this client too. It goes out again on the next line until it has come back, and
   * counts once wherever it arrives twice. Returns the `messageID` that its body gets.
   */
  sendLastingCallMessage(module: string, method: 'INVITE' | 'MESSAGE', body: object): string;
  /** Stops repeating a message that hasn't come back yet. */
  withdrawCallMessage(messageID: string): void;
}

interface Needs {
  socket: Pick<Socket, 'on'>;
  line: Pick<Line, 'onBack'>;
  broadcasts: Pick<Broadcasts, 'on'>;
}

type Handle = (module: string, method: CallMessageMethod, body: unknown) => void;

interface Unconfirmed {
  message: Parameters<Handle>;
  emit(): void;
  handBack(): void;
  isUnderWay: boolean;
}

/** In ms. A server that sends messages back has done so by then, unless the line is dead. */
const LONGEST_WAY = 5000;

/** A line can be dead for a while before anybody notices: what was sent stays here until it came back from the server. */
export function createLastingMessages(
  { socket, line, broadcasts }: Needs,
  { getCallID }: Pick<CallFacts, 'getCallID'>,
  { send, receive }: { send: Handle; receive: Handle },
) {
  const unconfirmed = new Map<string, Unconfirmed>();
  const heard = new Set<string>();
  /**
   * Whether the server sends this client's messages back, once that is known. If it doesn't, this client hands them to
   * itself, and neither holds them back nor repeats them.
   */
  let isEchoed: boolean | undefined;
  let patience: ReturnType<typeof setTimeout> | undefined;
  let isReachable = true;
  let question = '';

  /** Sends a message only to get it back. The server keeps the order: what hasn't come back before it is lost. */
  function ask() {
    isReachable = unconfirmed.size === 0;
    if (isReachable) return;
    for (const message of unconfirmed.values()) message.isUnderWay = false;
    question = uuid();
    send('callControl', 'MESSAGE', { messageID: question });
  }

  function emitWaiting() {
    for (const message of unconfirmed.values()) {
      if (!message.isUnderWay) message.emit();
      message.isUnderWay = true;
    }
  }

  function stopWaiting() {
    patience = undefined;
    isEchoed ??= false;
    if (!isEchoed) for (const message of unconfirmed.values()) message.handBack();
  }

  socket.on('disconnect', () => (isReachable = false));
  onBackInCall({ line, socket }, ask);
  broadcasts.on('callControl:callEnded', () => {
    clearTimeout(patience);
    patience = undefined;
    unconfirmed.clear();
    heard.clear();
    question = '';
  });

  const operations: LastingMessages = {
    sendLastingCallMessage(module, method, sent) {
      const messageID = uuid();
      const body = { ...sent, messageID };
      const emit = () => send(module, method, body);
      const handBack = () => {
        if (heard.has(messageID)) return;
        heard.add(messageID);
        receive(module, method, body);
      };
      const isInCall = getCallID() !== '';
      const isUnderWay = isReachable || !isEchoed || !isInCall;
      if (isInCall)
        unconfirmed.set(messageID, { message: [module, method, body], emit, handBack, isUnderWay });
      if (isUnderWay) emit();
      // The sender must know the `messageID` before the message arrives.
      if (!isInCall || isEchoed === false) queueMicrotask(handBack);
      else if (!isEchoed) patience ??= setTimeout(stopWaiting, LONGEST_WAY);
      return messageID;
    },
    withdrawCallMessage: (messageID) => void unconfirmed.delete(messageID),
  };

  return {
    operations,
    /** What may have gone into a dead line, but for invitations: who has left invites nobody. */
    unheard: () =>
      isEchoed === false
        ? []
        : [...unconfirmed.values()].flatMap(({ message }) => (message[1] === 'MESSAGE' ? [message] : [])),
    /** Whether a received message counts. */
    isNews(body: unknown): boolean {
      const { messageID } = fieldsOf(body);
      if (!messageID || typeof messageID !== 'string') return true;
      if (messageID === question) {
        question = '';
        isEchoed = isReachable = true;
        emitWaiting();
        return false;
      }
      if (unconfirmed.delete(messageID)) isEchoed = true;
      const isNew = !heard.has(messageID);
      heard.add(messageID);
      return isNew;
    },
  };
}
