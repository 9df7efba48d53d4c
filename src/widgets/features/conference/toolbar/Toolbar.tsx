import { useEffect } from 'react';

import { StageButton } from '../../../../ui/StageButton.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import type { DeviceSwitches } from './deviceSwitches.ts';
import { offeredEntries } from './toolbarEntries.ts';

/** Everything that acts on the own media and on the call; hanging up is always the last. */
export function Toolbar({ switches }: { switches: DeviceSwitches }) {
  const { vuzixFocusNavigator } = useWidgets();
  const conference = useService(createConference);
  const t = useTexts();
  const { call, currentParticipant } = useWidgetsState(conferenceSlice.of);
  const settings = useWidgetsState(({ settings }) => settings);

  useEffect(() => vuzixFocusNavigator.update());

  return (
    <div className="floating-toolbar position-bottom-center">
      {offeredEntries({ call, currentParticipant, settings }).map((entry) => (
        <StageButton
          key={entry.id}
          icon={entry.icon}
          label={t(entry.label)}
          className={entry.isWarning ? 'is-warning' : ''}
          aria-pressed={entry.isOn}
          aria-busy={entry.inProgress}
          title={t(entry.text)}
          disabled={entry.isDisabled}
          onClick={() => entry.press(switches)}
        />
      ))}
      <StageButton
        icon="call_end"
        label={t('conference.additional-buttons.ariaLabel.hangup')}
        className="hang-up"
        isFinal
        onClick={conference.hangupConference}
      />
    </div>
  );
}
