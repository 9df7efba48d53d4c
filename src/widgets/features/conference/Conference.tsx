import { useEffect, type ReactNode } from 'react';

import { fetchAhead } from '../../../shared/fetchAhead.ts';
import { LastLine } from '../../../ui/dialogs/lastLine.ts';
import { ErrorBoundary } from '../../../ui/notices/ErrorBoundary.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../app/useWidgets.ts';
import { createConference } from './conference.ts';
import { conferenceSlice } from './conferenceSlice.ts';
import { BadgeIconButton } from './controls/BadgeIconButton.tsx';
import { laterParts } from './laterParts.ts';
import { dispatchNotifications } from './notices/dispatcher.ts';
import { ConferenceOverlay } from './overlay/ConferenceOverlay.tsx';
import { ConferenceStage } from './stage/ConferenceStage.tsx';
import { CallBelowDialog } from './toolbar/CallBelowDialog.tsx';

import './conference.css';

const callBelowDialog = <CallBelowDialog />;

/** The live conference: it joins as soon as the shell has named the call. */
export default function Conference() {
  const { platformService, vuzixFocusNavigator } = useWidgets();
  const conference = useService(createConference);
  const callID = useWidgetsState((state) => conferenceSlice.of(state).call.callID);
  const hasJoined = useWidgetsState((state) => conferenceSlice.of(state).currentParticipant.id !== '');

  useEffect(() => {
    vuzixFocusNavigator.update();
    if (callID) conference.joinConference();
  }, [conference, callID, vuzixFocusNavigator]);

  useEffect(() => {
    if (hasJoined) return fetchAhead(laterParts);
  }, [hasJoined]);

  return (
    <div className="conference-root">
      {platformService.isAndroid() && <div className="noxa-1969-android-video-freeze-workaround" />}
      <main className="component-fill-available-outer">
        <div className="component-fill-available-inner">
          <ConferenceErrorBoundary>
            <NotificationDispatcher />
            <LastLine value={callBelowDialog}>
              <ConferenceOverlay />
            </LastLine>
            <ConferenceStage />
          </ConferenceErrorBoundary>
        </div>
      </main>
    </div>
  );
}

function NotificationDispatcher() {
  const widgets = useWidgets();

  useEffect(() => {
    const life = new AbortController();
    dispatchNotifications(widgets, life.signal);
    return () => life.abort();
  }, [widgets]);

  return null;
}

function ConferenceErrorBoundary({ children }: { children: ReactNode }) {
  const logger = useWidgets().createLogger('Error Boundary');

  function log(error: unknown, componentStack?: string | null) {
    logger.error(error);
    logger.error(error, componentStack);
  }

  return (
    <ErrorBoundary errorPage={<ConferenceErrorPage />} onError={log}>
      {children}
    </ErrorBoundary>
  );
}

/** Shown when the conference screen fails. The call still runs, and this page offers the way out of it. */
function ConferenceErrorPage() {
  const { vuzixFocusNavigator } = useWidgets();
  const { hangupConference } = useService(createConference);
  const t = useTexts();
  const message = t('conference.error.message');

  useEffect(() => vuzixFocusNavigator.update(), [vuzixFocusNavigator]);

  return (
    <div className="error-wrapper" role="alert">
      <h1 className="error-message">{message}</h1>
      <BadgeIconButton
        icon="call_end"
        size="large"
        className="error-leave-call-button"
        ariaLabel={message}
        title={message}
        onClick={hangupConference}
      />
    </div>
  );
}
