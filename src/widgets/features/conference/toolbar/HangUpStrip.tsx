import { StageButton } from '../../../../ui/StageButton.tsx';
import { useService, useTexts } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';

import './hangUpStrip.css';

/** At the edge of a dialog that covers the toolbar. */
export function HangUpStrip() {
  const conference = useService(createConference);
  const t = useTexts();
  return (
    <div className="hang-up-strip">
      <StageButton
        icon="call_end"
        label={t('conference.additional-buttons.ariaLabel.hangup')}
        className="hang-up"
        isFinal
        onClick={() => conference.hangupConference()}
      />
    </div>
  );
}
