import { isAlone } from '../../../../shared/rules/standing.ts';
import { CallStrip } from '../../../../ui/CallStrip.tsx';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useService, useTexts } from '../../../app/useWidgets.ts';
import { createShownGuests, createShownMicrophone } from '../bridge/liveMedia.ts';
import { createConference } from '../conference.ts';
import { memberName } from '../memberName.ts';
import { useControlInputs } from '../overlay/controlInputs.ts';
import { microphoneEntry } from './deviceEntries.ts';
import { createPresses } from './presses.ts';

/** Shows the call's buttons at the edge of a dialog that covers the toolbar. */
export function CallBelowDialog() {
  const conference = useService(createConference);
  const { press } = useService(createPresses);
  const t = useTexts();
  const inputs = useControlInputs();
  const guest = useValue(useService(createShownGuests)).at(-1);
  const aloneNow =
    isAlone(inputs.call, inputs.currentParticipant.id) && t('conference.no-participants.no-actions.text');
  return (
    <CallStrip
      since={inputs.call.time}
      microphone={useValue(useService(createShownMicrophone))}
      onMicrophone={() => press(microphoneEntry)}
      hangUpLabel={t('conference.additional-buttons.ariaLabel.hangup')}
      onHangUp={() => conference.hangupConference()}
    >
      <output>
        {guest
          ? t('conference.notification.participantWaiting', { '${0}': memberName(t, guest.name) })
          : aloneNow}
      </output>
    </CallStrip>
  );
}
