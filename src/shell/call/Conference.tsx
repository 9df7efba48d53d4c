import { useLayoutEffect, useRef, useState } from 'react';

import { Icon } from '../../ui/Icon.tsx';
import RcWrapper from '../core/bridge/RcWrapper.tsx';
import { routes } from '../core/routes.ts';
import { useShell } from '../core/useShell.ts';
import { OfflineNotice } from '../frame/OfflineNotice.tsx';
import { loadPage } from '../frame/pages.ts';
import { hostConference } from './hostConference.ts';
import type { ConferenceHost } from './hostConference.ts';

import './conference.css';

/** The page of a call: the conference screen of the widgets app fills it. */
export default function Conference() {
  const shell = useShell();
  const host = useRef<ConferenceHost>(null);
  const [hasJoined, setHasJoined] = useState(false);

  // A layout effect ends while the frame still stands: only then can the screen be told to stop the camera.
  useLayoutEffect(() => {
    const { app, logger, storage } = shell;
    const conference = hostConference(shell, () => setHasJoined(true));
    host.current = conference;
    // Where a hang-up leads must open also when the server is gone by then.
    const startPage = routes.find(({ name }) => name === storage.features.state.default.all);
    if (startPage) loadPage(startPage).catch(logger.error);
    app.setMetaThemeColor('black');
    app.keepAlive();
    return () => {
      conference.leave();
      app.setMetaThemeColor();
      app.allowSleep();
    };
  }, [shell]);

  return (
    <main className="conference dark-mode">
      <OfflineNotice fixed />
      <RcWrapper path="/conference" />
      {!hasJoined && (
        <button
          type="button"
          className="conference-hang-up"
          aria-label={shell.texts.t('dialog.contacts.outgoingCall.button.hangUp')}
          onClick={() => host.current?.hangUpCall()}
        >
          <Icon name="call_end" size={32} />
        </button>
      )}
    </main>
  );
}
