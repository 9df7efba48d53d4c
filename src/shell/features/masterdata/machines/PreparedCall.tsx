import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { RingingButton, RingingCard } from '../../ringing/RingingCard.tsx';

/** Looks like the call that follows. */
export function PreparedCall({ locals: { callee }, cancel }: DialogProps<{ callee: string }>) {
  const t = useTexts();
  const text = (key: string) => t(`dialog.contacts.outgoingCall.${key}`);
  return (
    <RingingCard heading={callee} text={text('heading.callingContact')} isRinging>
      <RingingButton icon="communication:call_end" className="decline" autoFocus onClick={() => cancel()}>
        {text('button.hangUp')}
      </RingingButton>
    </RingingCard>
  );
}
