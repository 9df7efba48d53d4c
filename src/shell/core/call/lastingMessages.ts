import type { CallMessageMethod } from '../../../protocol/calls.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { uuid } from '../../../shared/uuid.ts';
import type { App } from '../app.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Socket } from '../server/socket.ts';
import type { CallFacts } from './callState.ts';

export interface LastingMessages {
  /**
   * To every member, this client too: it goes out again on the next line until it has come back, and counts once
   * wherever it arrives twice. Answers the `messageID` that its body gets.
   */
  sendLastingCallMessage(module: string, method: 'INVITE' | 'MESSAGE', body: object): string;
}

interface Needs {
  socket: Pick<Socket, 'on'>;
  app: Pick<App, 'onEvent'>;
  broadcasts: Pick<Broadcasts, 'on'>;
}

/** A line can be dead for a while before anybody notices: what was sent stays here until it came back from the server. */
export function createLastingMessages(
  { socket, app, broadcasts }: Needs,
  { getCallID }: Pick<CallFacts, 'getCallID'>,
  send: (module: string, method: CallMessageMethod, body: unknown) => void,
) {
  const unconfirmed = new Map<string, { emit: () => void; isUnderWay: boolean }>();
  const heard = new Set<string>();
  /** Not every server sends back what it is sent. With one that doesn't, nothing is held back or repeated. */
  let isEchoed = false;
  let isReachable = true;
  let question = '';

  /** The server answers in order: after the echo of the question, no other echo of the old line is under way. */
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

  socket.on('disconnect', () => (isReachable = false));
  app.onEvent('register', ask);
  // Who was away for long is in the call again only now.
  socket.on('callControl:callJoined', ask);
  broadcasts.on('callControl:callEnded', () => {
    unconfirmed.clear();
    heard.clear();
    question = '';
  });

  const operations: LastingMessages = {
    sendLastingCallMessage(module, method, body) {
      const messageID = uuid();
      const emit = () => send(module, method, { ...body, messageID });
      const isUnderWay = isReachable || !isEchoed;
      if (getCallID()) unconfirmed.set(messageID, { emit, isUnderWay });
      if (isUnderWay) emit();
      return messageID;
    },
  };

  return {
    operations,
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
