import { useState } from 'react';

import type { Party } from '../../../protocol/connection.ts';
import type { CallInvite } from '../../../protocol/ringing.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { partyOf, shownName } from '../../core/call/partyOf.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { machineWords } from './machineWords.ts';
import { RingingButton, RingingCard } from './RingingCard.tsx';

const TEXTS = 'dialog.contacts.incomingCall';

export function IncomingCall({
  locals,
}: DialogProps<{ caller: Party } & Pick<CallInvite, 'origin' | 'payload'>>) {
  const { caller, payload } = locals;
  const { callControl, platform } = useShell();
  const t = useTexts();
  const [isInformationShown, setInformationShown] = useState(false);
  const machine = machineWords(payload);
  const name = shownName(t, caller.name);
  const origin = partyOf(locals.origin);

  const details = machine && (
    <>
      <button
        type="button"
        className="bar-button"
        aria-expanded={isInformationShown}
        onClick={() => setInformationShown(!isInformationShown)}
        vuzix-focus="true"
        vuzix-by-step="true"
      >
        <Icon name="action:info" />
        {t(`${TEXTS}.button.information`)}
      </button>
      {isInformationShown && (
        <p>
          {machine.title}
          <small>{machine.fields}</small>
        </p>
      )}
    </>
  );
  return (
    <RingingCard
      heading={
        origin ? t(`${TEXTS}.text.forwarded`, { caller_name: name, origin: shownName(t, origin.name) }) : name
      }
      text={t(`${TEXTS}.text.userIsCalling`)}
      isRinging
      isUnasked
      details={details}
    >
      <RingingButton
        icon="communication:call_end"
        className="decline"
        vuzix-by-step="true"
        onClick={callControl.declineCall}
      >
        {t(`${TEXTS}.button.decline`)}
      </RingingButton>
      {/* The button has no focus, or a person who was typing would answer with the next space. Glasses can only answer by their keys. */}
      <RingingButton
        icon="communication:call"
        className="accept"
        autoFocus={platform.vuzix}
        onClick={callControl.acceptCall}
      >
        {t(`${TEXTS}.button.accept`)}
      </RingingButton>
    </RingingCard>
  );
}
