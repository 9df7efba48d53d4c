import type { ClaimAnswer, ClaimContent } from '../../../protocol/calls.ts';
import { pause } from '../../../shared/pause.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Toast } from '../overlays/toast.ts';
import type { Socket } from '../server/socket.ts';
import type { CallMessages } from './callMessages.ts';
import type { CallFacts } from './callState.ts';

export const CLAIM_REFUSAL = { code: 405, msg: 'Claim or action forbidden at the moment.' } as const;

const LONGEST_ANSWER = 6000;
const STILL_IN_PROGRESS = 2990;
/** Lets the picture settle before the next member may take the stage. */
const AFTERMATH = 2000;
const HOLD = 2000;

/** One member at a time has the stage, and the server says who. */
export interface Claims {
  /**
   * Runs `action` when the server allows it; rejects with its error, or with `CLAIM_REFUSAL`. The person hears of a
   * refusal, unless nobody has pressed for it.
   */
  claimRequest(
    content: ClaimContent,
    action: () => Promise<unknown>,
    how?: { isUnasked: true },
  ): Promise<void>;
  /** Becomes the sender without asking, and tells everybody. */
  claim(how?: { screen: true }): void;
  /** Has to be called before the 3D viewer opens: in a call everybody sees this client's view. */
  startCAD(): void;
  /** Whether the camera must stay off, which it does for a moment after the broadcast `callControl:STOPSENDING`. */
  isHeldFromSending(): boolean;
}

interface Needs {
  socket: Pick<Socket, 'on' | 'emit'>;
  broadcasts: Broadcasts;
  toast: Pick<Toast, 'show'>;
}

export function createClaims(
  { socket, broadcasts, toast }: Needs,
  call: Pick<CallFacts, 'getCallID' | 'getRole' | 'setRole'> & Pick<CallMessages, 'sendCallMessage'>,
): Claims {
  let heldUntil = 0;

  /** Resolves without an answer when none comes in time. */
  const ask = (callID: string, content: ClaimContent) =>
    new Promise<ClaimAnswer | undefined>((resolve) => {
      const timer = setTimeout(end, LONGEST_ANSWER);
      const stop = socket.on('callControl:CLAIMANSWER', (answer) => {
        if (answer?.content === content) end(answer);
      });
      function end(answer?: ClaimAnswer) {
        clearTimeout(timer);
        stop();
        resolve(answer);
      }
      socket.emit('callControl:CLAIM', { callID, content, time: Date.now() });
    });

  function claim(how?: { screen: true }) {
    if (call.getRole() !== 'sender') call.setRole('sender');
    call.sendCallMessage('conference', 'MESSAGE', 'cameraClaimed');
    broadcasts.send('callControl:cameraClaimed', how);
  }

  socket.on('callControl:STOPSENDING', (request) => {
    if (call.getRole() !== 'sender' || request?.content !== 'camera') return;
    heldUntil = Date.now() + HOLD;
    broadcasts.send('callControl:STOPSENDING');
  });

  return {
    async claimRequest(content, action, how) {
      const callID = call.getCallID();
      const answer = await ask(callID, content);
      const isAllowed = answer?.allowed === true;
      const waitTime = Number(answer?.waitTime);
      if (isAllowed && waitTime > 0) await pause(waitTime);
      // The call has ended meanwhile: neither the action nor a message may follow.
      if (call.getCallID() !== callID) throw CLAIM_REFUSAL;
      if (!isAllowed) {
        // The server may still allow it later, and would then keep the stage from the others.
        if (!answer) socket.emit('callControl:CLAIMENDED', { callID, content });
        if (!how?.isUnasked)
          toast.show({ text: 'views.conference.notification.claimAlreadyInProgress', type: 'info' });
        throw CLAIM_REFUSAL;
      }

      const report = (event: 'CLAIMSTILLINPROGRESS' | 'CLAIMENDED') => () => {
        if (call.getCallID() === callID) socket.emit(`callControl:${event}`, { callID, content });
      };
      const reports =
        content === 'screen' ? setInterval(report('CLAIMSTILLINPROGRESS'), STILL_IN_PROGRESS) : undefined;
      try {
        await action();
      } finally {
        clearInterval(reports);
        setTimeout(report('CLAIMENDED'), AFTERMATH);
      }
    },
    claim,
    startCAD() {
      if (call.getCallID()) claim();
    },
    isHeldFromSending: () => Date.now() < heldUntil,
  };
}
