import type { CallMessage } from '../../../protocol/calls.ts';
import { isRecord } from '../../../shared/checks/isRecord.ts';
import type { Socket } from '../server/socket.ts';

type Left = Pick<CallMessage, 'callID' | 'from'>;

/** Of the tab, so that a page that was loaded anew can finish what its forerunner said into a dead line. */
const KEY = 'leftCalls';

function stored(): Left[] {
  try {
    const list: unknown = JSON.parse(sessionStorage.getItem(KEY) ?? '[]');
    return Array.isArray(list)
      ? list.filter((left): left is Left => isRecord(left) && Boolean(left.callID))
      : [];
  } catch {
    return [];
  }
}

/** The calls that this client has left, until the server is known to have heard it. */
export function createFarewells(socket: Pick<Socket, 'emit'>, askWhetherRuns: (callID: string) => void) {
  let left = stored();

  function keep(next: Left[]) {
    left = next;
    try {
      sessionStorage.setItem(KEY, JSON.stringify(left));
    } catch {
      // Without it a goodbye lasts as long as its page.
    }
  }

  function say({ callID, from }: Left) {
    socket.emit('callControl:callMessage', { from, callID, method: 'BYE', module: 'conference', body: {} });
    // Messages keep their order on a line: who answers this has heard the goodbye.
    askWhetherRuns(callID);
  }

  const forget = (callID?: string) => keep(left.filter((call) => callID && call.callID !== callID));

  return {
    leave(call: Left) {
      keep([...left, call]);
      say(call);
    },
    /** On a line that is new. The conference screen, which said its own goodbye, is gone by now. */
    repeat() {
      const timestamp = new Date().toISOString();
      for (const call of left) {
        const action = { name: 'hang_up', params: {}, destination: 'me', timestamp } as const;
        socket.emit('conference:action-request', { ...call, action });
        say(call);
      }
    },
    /** Whoever enters a call again has not left it. Without a call it forgets all. */
    forget,
    /** Tells whether this is the answer to a goodbye. */
    isAnswered(callID?: string): boolean {
      const isKnown = left.some((call) => call.callID === callID);
      if (isKnown) forget(callID);
      return isKnown;
    },
  };
}
