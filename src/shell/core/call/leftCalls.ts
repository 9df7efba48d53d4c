import type { CallMessage } from '../../../protocol/calls.ts';
import type { SentAction } from '../../../protocol/conference.ts';
import { isRecord } from '../../../shared/checks/isRecord.ts';
import type { Socket } from '../server/socket.ts';

interface Left extends Pick<CallMessage, 'callID' | 'from'> {
  /** What this member did last, if the server may not have heard of it. */
  messages?: readonly CallMessage[];
  actions?: readonly SentAction[];
}

export interface UnheardActions {
  callID: string;
  actions: readonly SentAction[];
}

/** The name in the tab's storage: after a reload, the page can repeat what the former one sent into a dead line. */
const KEY = 'leftCalls';

const HANG_UP = { name: 'hang_up', params: {}, destination: 'me' } as const;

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
export function createLeftCalls(
  socket: Pick<Socket, 'connected' | 'emit'>,
  askWhetherRuns: (callID: string) => void,
) {
  let left = stored();
  let unheard: UnheardActions | undefined;

  function keep(next: Left[]) {
    left = next;
    try {
      sessionStorage.setItem(KEY, JSON.stringify(left));
    } catch {
      // Without the storage, no goodbye is repeated after a reload.
    }
  }

  const withActions = (call: Left) =>
    call.callID === unheard?.callID ? { ...call, actions: unheard.actions } : call;

  function say({ callID, from }: Left) {
    socket.emit('callControl:callMessage', { from, callID, method: 'BYE', module: 'conference', body: {} });
    // Messages keep their order on a line: who answers this has heard the goodbye. One that waits for the line may be
    // ignored, because the server still takes the former line for this member's.
    if (socket.connected) askWhetherRuns(callID);
  }

  function forget(callID?: string) {
    if (!callID || unheard?.callID === callID) unheard = undefined;
    keep(left.filter((call) => callID && call.callID !== callID));
  }

  return {
    leave(call: Left) {
      keep([...left, withActions(call)]);
      say(call);
    },
    /** Takes what the conference screen did last. It tells that as it leaves, which may be before or after `leave`. */
    addUnheard(actions: UnheardActions) {
      unheard = actions;
      keep(left.map(withActions));
    },
    /** Has to be called on each new line. The conference screen, which said its own goodbye, is gone by now. */
    repeat() {
      const timestamp = new Date().toISOString();
      for (const { messages = [], actions = [], ...call } of left) {
        for (const message of messages) socket.emit('callControl:callMessage', message);
        for (const action of [...actions, HANG_UP])
          socket.emit('conference:action-request', { ...call, action: { ...action, timestamp } });
        say(call);
      }
    },
    /** Forgets a call that this client has entered again, or all calls when there is no `callID`. */
    forget,
    /** Tells whether this is the answer to a goodbye. */
    isAnswered(callID?: string): boolean {
      const isKnown = left.some((call) => call.callID === callID);
      if (isKnown) forget(callID);
      return isKnown;
    },
  };
}
