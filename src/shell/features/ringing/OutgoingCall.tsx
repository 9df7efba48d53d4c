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
  const { callControl } = useShell();
  const t = useTexts();
  const call = useValue(callControl.ringing);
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
