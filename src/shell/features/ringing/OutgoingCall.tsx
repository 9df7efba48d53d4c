import { useEffect } from 'react';

import { useValue } from '../../../ui/hooks/useValue.ts';
import { isOutgoing, type Refusal } from '../../core/call/signalling.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { RingingButton, RingingCard } from './RingingCard.tsx';

const TEXTS = 'dialog.contacts.outgoingCall';

const reasons: Record<Refusal, string> = {
  BUSY: 'userIsBusy',
  DECLINECALL: 'userDeclined',
  DECLINEMULTIPOINTCALL: 'userDeclined',
  USERNOTPRESENT: 'userNotPresent',
  USERABSENCE: 'absence',
};

export function OutgoingCall() {
  const { app, callControl } = useShell();
  const t = useTexts();
  const call = useValue(callControl.ringing);
  const isCalling = isOutgoing(call) && call.phase !== 'failed';
  useEffect(() => {
    if (!isCalling) return;
    // A phone that falls asleep ends the call, and waking the other one may take longer than its screen stays on.
    app.keepAlive();
    // The page of a call keeps it on by itself.
    return () => void (callControl.getCallID() === '' && app.allowSleep());
  }, [app, callControl, isCalling]);
  if (!isOutgoing(call)) return null;

  const name = call.callee.name || call.callee.email || '';
  const reason = call.phase === 'failed' && call.refusal && reasons[call.refusal];
  const calling = call.isForwarded ? 'text.forwarded' : 'heading.callingContact';
  return (
    <RingingCard
      heading={name}
      text={t(`${TEXTS}.${reason ? `text.${reason}` : calling}`, { callee: name })}
      isRinging={!reason}
    >
      <RingingButton
        icon={reason ? 'navigation:arrow_back' : 'communication:call_end'}
        className={reason ? '' : 'decline'}
        autoFocus
        onClick={callControl.sendCallInviteCancel}
      >
        {t(`${TEXTS}.button.${reason ? 'goBack' : 'hangUp'}`)}
      </RingingButton>
    </RingingCard>
  );
}
