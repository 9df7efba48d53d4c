import { useEffect, useReducer } from 'react';

import { CallStrip } from '../../../../ui/CallStrip.tsx';
import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { useControlInputs } from '../overlay/controlInputs.ts';
import { microphoneEntry } from './deviceEntries.ts';
import { microphoneButton } from './microphoneButton.ts';

/** Shows the call's buttons at the edge of a dialog that covers the toolbar. */
export function CallBelowDialog() {
  const widgets = useWidgets();
  const conference = useService(createConference);
  const t = useTexts();
  const inputs = useControlInputs();
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => conference.mediaStreams.watch(redraw), [conference]);
  return (
    <CallStrip
      since={inputs.call.time}
      microphone={microphoneButton(inputs, t)}
      onMicrophone={() => microphoneEntry.press(widgets)}
      hangUpLabel={t('conference.additional-buttons.ariaLabel.hangup')}
      onHangUp={() => conference.hangupConference()}
    />
  );
}
