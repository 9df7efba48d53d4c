import { Icon } from '../../../../ui/Icon.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { createDeviceSwitches } from '../toolbar/deviceSwitches.ts';
import { hintFor } from './hints.ts';

/** The words over the picture: whose it is, or why there is none. */
export function ConferenceCenterInfo() {
  const t = useTexts();
  const conference = useWidgetsState(conferenceSlice.of);
  const switches = useService(createDeviceSwitches);
  const sender = videoSender(conference.call);
  const hint = hintFor(conference);

  return (
    <>
      <div className="conference-labels">
        {sender && (
          <p className="sender-label">
            <Icon name="videocam" size={20} />
            <span>{sender.name || t('conference.unregistered-name')}</span>
          </p>
        )}
      </div>
      {hint && (
        <div className={`conference-center-info-wrapper ${sender ? 'is-over-picture' : ''}`}>
          <output>{t(hint.text)}</output>
          {hint.canShare && (
            <button type="button" className="stage-button" onClick={switches.toggleCamera} vuzix-focus="true">
              <Icon name="videocam" />
              {t('conference.no-sender.button.text')}
            </button>
          )}
        </div>
      )}
    </>
  );
}
