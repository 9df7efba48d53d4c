import { useEffect } from 'react';

import { ErrorBoundary } from '../../../ui/ErrorBoundary.tsx';
import { StatusPage, WayOut } from '../../../ui/StatusPage.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../app/useWidgets.ts';
import { createConference } from './conference.ts';
import { conferenceSlice } from './conferenceSlice.ts';
import { dispatchNotifications } from './notices/dispatcher.ts';
import { ConferenceOverlay } from './overlay/ConferenceOverlay.tsx';
import { ConferenceStage } from './stage/ConferenceStage.tsx';

import './conference.css';

/** The live conference: it joins as soon as the shell has named the call. */
export default function Conference() {
  const widgets = useWidgets();
  const { createLogger, platformService } = widgets;
  const conference = useService(createConference);
  const callID = useWidgetsState((state) => conferenceSlice.of(state).call.callID);

  useEffect(() => {
    if (callID) conference.joinConference();
  }, [conference, callID]);

  useEffect(() => {
    const life = new AbortController();
    dispatchNotifications(widgets, life.signal);
    return () => life.abort();
  }, [widgets]);

  return (
    <div className="conference-root">
      {platformService.isAndroid() && <div className="noxa-1969-android-video-freeze-workaround" />}
      <ErrorBoundary errorPage={<ConferenceErrorPage />} onError={createLogger('Error Boundary').error}>
        <main>
          <ConferenceOverlay />
          <ConferenceStage />
        </main>
      </ErrorBoundary>
    </div>
  );
}

/** The call itself still runs: this is the way out of it. */
function ConferenceErrorPage() {
  const conference = useService(createConference);
  const t = useTexts();
  return (
    <StatusPage
      as="main"
      icon="error"
      title={t('conference.error.message')}
      waysOut={
        <WayOut onClick={conference.hangupConference}>
          {t('conference.additional-buttons.ariaLabel.hangup')}
        </WayOut>
      }
    />
  );
}
