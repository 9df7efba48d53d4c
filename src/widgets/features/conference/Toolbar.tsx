import { Icon } from '../../../ui/Icon.tsx';
import { useService, useTexts, useWidgetsState } from '../../app/useWidgets.ts';
import { createConference } from './conference.ts';
import { conferenceSlice } from './conferenceSlice.ts';
import type { DeviceSwitches } from './deviceSwitches.ts';
import { offeredEntries } from './toolbarEntries.ts';

/** Everything that acts on the own media and on the call; hanging up is always the last. */
export function Toolbar({ switches }: { switches: DeviceSwitches }) {
  const conference = useService(createConference);
  const t = useTexts();
  const { call, currentParticipant } = useWidgetsState(conferenceSlice.of);
  const settings = useWidgetsState(({ settings }) => settings);
  const hangUp = t('conference.additional-buttons.ariaLabel.hangup');

  return (
    <div className="floating-toolbar position-bottom-center">
      {offeredEntries({ call, currentParticipant, settings }).map((entry) => (
        <button
          key={entry.id}
          type="button"
          className={entry.isWarning ? 'stage-button is-warning' : 'stage-button'}
          aria-label={t(entry.label)}
          aria-pressed={entry.isOn}
          aria-busy={entry.inProgress}
          title={t(entry.text)}
          disabled={entry.isDisabled}
          onClick={() => entry.press(switches)}
          vuzix-focus="true"
        >
          {entry.inProgress ? <span className="spinner" /> : <Icon name={entry.icon} size={28} />}
        </button>
      ))}
      <button
        type="button"
        className="stage-button hang-up"
        aria-label={hangUp}
        title={hangUp}
        onClick={conference.hangupConference}
        vuzix-focus="true"
      >
        <Icon name="call_end" size={28} />
      </button>
    </div>
  );
}
