import { useEffect, useReducer } from 'react';

import { CallStrip } from '../../../../ui/CallStrip.tsx';
import { useService, useTexts } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { useControlInputs } from '../overlay/controlInputs.ts';
import { microphoneEntry } from './deviceEntries.ts';
import { microphoneButton } from './microphoneButton.ts';
import { createPresses } from './presses.ts';

/** Shows the call's buttons at the edge of a dialog that covers the toolbar. */
export function CallBelowDialog() {
  const conference = useService(createConference);
  const { press } = useService(createPresses);
  const t = useTexts();
  const inputs = useControlInputs();
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => conference.mediaStreams.watch(redraw), [conference]);
  return (
    <CallStrip
      since={inputs.call.time}
      microphone={microphoneButton(inputs, t)}
      onMicrophone={() => press(microphoneEntry)}
      hangUpLabel={t('conference.additional-buttons.ariaLabel.hangup')}
      onHangUp={() => conference.hangupConference()}
    />
  );
}
