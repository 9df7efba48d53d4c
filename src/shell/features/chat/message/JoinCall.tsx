import { useState } from 'react';

import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { serverNow } from '../../../../shared/serverClock.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createLobby } from '../../lobby/lobby.ts';
import { timeOf } from '../rules.ts';
import type { Message } from '../view/thread.ts';

/** No call lasts longer: its line in the chat is history. */
const LONGEST_CALL = 24 * 60 * 60_000;

/**
 * In ms. For so long the person who started the call may still be entering it. Until then the server knows no such call.
 */
const LONGEST_START = 60_000;

/** Stands under the line that somebody started a call, and leads people into it who missed the ringing. */
export function JoinCall({ message }: { message: Message }) {
  const { callControl, logger, toast } = useShell();
  const { join } = useService(createLobby);
  const t = useTexts();
  const [progress, setProgress] = useState<'open' | 'asking' | 'over'>('open');
  const [now] = useState(serverNow);
  // The members change with every call that begins or ends here.
  useValue(callControl.members);
  const { callID, defaultInvitationID } = fieldsOf(message.metadata?.callID);
  const isOffered =
    message.metadata?.eventType === 'call_invite' &&
    typeof callID === 'string' &&
    typeof defaultInvitationID === 'string' &&
    now - timeOf(message) < LONGEST_CALL;
  if (!isOffered || progress === 'over' || callControl.getCallID()) return null;

  async function enter() {
    setProgress('asking');
    try {
      const isStarting = serverNow() - timeOf(message) < LONGEST_START;
      if (isStarting || (await callControl.isCallActive(String(callID)))) {
        setProgress('open');
        return await join({ callID: String(callID), defaultInvitationID: String(defaultInvitationID) });
      }
      setProgress('over');
      toast.show({ text: 'views.main.text.notification.callEnded', icon: 'communication:call_end' });
    } catch (error) {
      logger.error(error);
      setProgress('open');
      toast.show({ text: 'general.label.error', type: 'error' });
    }
  }

  return (
    <button type="button" className="button" aria-busy={progress === 'asking'} onClick={enter}>
      {t('views.notifications.service.action.join')}
    </button>
  );
}
