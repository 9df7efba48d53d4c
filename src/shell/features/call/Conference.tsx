import { useEffect, useLayoutEffect, useRef, useState } from 'react';

import { useValue } from '../../../ui/hooks/useValue.ts';
import RcWrapper from '../../components/embedding/RcWrapper.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { OfflineNotice } from '../../frame/hosts/OfflineNotice.tsx';
import { showNativeVideo } from '../../frame/iosTransparency.ts';
import { SidePanels } from '../../frame/navigation/SidePanels.tsx';
import { createArService } from '../ar/arService.ts';
import { SidenavConference } from '../callPanel/SidenavConference.tsx';
import { NativeMedia } from '../nativeMedia/NativeMedia.tsx';
import { createScreenRecorder } from '../recordings/screenRecorder.ts';
import { createScreenShareWindow } from '../screenShare/sessionScreenShareWindow.ts';
import { createLateWhiteboard } from '../whiteboard/lateWhiteboard.ts';
import { createWhiteboard } from '../whiteboard/whiteboard.ts';
import { DeveloperStats } from './DeveloperStats.tsx';
import { hostConference } from './hostConference.ts';
import { keepInSight } from './keepInSight.ts';
import { fetchTools } from './laterTools.ts';

import './conference.css';

/** The page of a call: the conference screen of the widgets app fills it. */
export default function Conference() {
  const shell = useShell();
  const t = useTexts();
  const page = useRef<HTMLElement>(null);
  const [hasJoined, setJoined] = useState(false);
  const isCovered = useValue(shell.panels.open) !== null;

  // A layout effect ends while the frame still stands: only then can the screen be told to stop the camera.
  useLayoutEffect(() => {
    const { app, logger, pages, storage } = shell;
    shell.service(createArService).init();
    shell.service(createScreenShareWindow);
    shell.service(createScreenRecorder);
    shell.service(createLateWhiteboard).stop();
    shell.service(createWhiteboard);
    const conference = hostConference(shell, () => setJoined(true));
    // Where a hang-up leads must open also when the server is gone by then.
    pages.load(storage.features.state.default.all).catch(logger.error);
    app.setMetaThemeColor('black');
    app.keepAlive();
    return () => {
      conference.leave();
      app.setMetaThemeColor();
      app.allowSleep();
    };
  }, [shell]);

  useLayoutEffect(() => {
    if (shell.platform.iOSApp && page.current) return showNativeVideo(page.current);
  }, [shell]);

  useLayoutEffect(() => {
    const life = new AbortController();
    if (page.current) keepInSight(page.current, life.signal);
    return () => life.abort();
  }, []);

  useEffect(() => {
    if (hasJoined) return fetchTools(shell.platform);
  }, [hasJoined, shell]);

  return (
    <main ref={page} className="conference conference-background-black" aria-labelledby="conference-title">
      <h1 id="conference-title" className="visually-hidden">
        {t('feature.title.conference')}
      </h1>
      <OfflineNotice fixed />
      <NativeMedia />
      <div className="conference-screen" inert={isCovered}>
        <RcWrapper path="/conference" />
      </div>
      {!shell.platform.vuzix && <SidePanels />}
      <SidenavConference onClose={shell.panels.close} />
      <DeveloperStats />
    </main>
  );
}
