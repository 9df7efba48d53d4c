import { useEffect, useState } from 'react';

import { Icon } from '../../../../ui/Icon.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { NoticeArea } from '../notices/NoticeArea.tsx';
import { createNotices, followConference } from '../notices/notices.ts';
import { createDeviceSwitches } from '../toolbar/deviceSwitches.ts';
import { Toolbar } from '../toolbar/Toolbar.tsx';
import { hintFor } from './hints.ts';

/** The layer of controls and words over the picture. */
export function Overlay() {
  const widgets = useWidgets();
  const t = useTexts();
  const conference = useWidgetsState(conferenceSlice.of);
  const [notices] = useState(createNotices);
  const [switches] = useState(() => createDeviceSwitches(widgets, notices.show));
  const sender = videoSender(conference.call);
  const hint = hintFor(conference);

  useEffect(() => followConference(widgets.widgetsStore, notices.show), [widgets, notices]);

  return (
    <div className="conference-ui-overlay">
      {sender && (
        <p className="sender-label">
          <Icon name="videocam" size={20} />
          <span>{sender.name || t('conference.unregistered-name')}</span>
        </p>
      )}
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
      <NoticeArea notices={notices} />
      <Toolbar switches={switches} />
    </div>
  );
}
