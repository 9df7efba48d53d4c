import type { FromServer } from '../../../protocol/contract.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Socket } from '../server/socket.ts';

const ANSWER_TIME = 10_000;

/** Asks the server whether calls run. Every answer is broadcast, with the id of its call. */
export function createCallInquiries(socket: Pick<Socket, 'on' | 'emit'>, broadcasts: Broadcasts) {
  /** Not every server names the call in its answer, but the answers keep the order of the questions. */
  let asked: string[] = [];

  socket.on('disconnect', () => (asked = []));
  socket.on('callControl:callInformation', (answer) => {
    const question = asked.shift();
    broadcasts.send('callControl:callInformation', { ...answer, callID: answer.callID ?? question });
  });

  function ask(callID: string) {
    asked.push(callID);
    socket.emit('callControl:callInformation', { callID });
  }

  return {
    ask,
    /** Fails when the server says nothing. */
    isActive(callID: string): Promise<boolean> {
      const life = new AbortController();
      const limit = setTimeout(
        () => life.abort(new Error('Nobody knows whether the call runs.')),
        ANSWER_TIME,
      );
      return new Promise<boolean>((resolve, reject) => {
        life.signal.addEventListener('abort', () => reject(life.signal.reason));
        const hear = (answer: FromServer['callControl:callInformation']) => {
          if (answer.callID === callID) resolve(answer.resultStatus === 'active');
        };
        broadcasts.on('callControl:callInformation', hear, life);
        ask(callID);
      }).finally(() => {
        clearTimeout(limit);
        life.abort();
      });
    },
  };
}
