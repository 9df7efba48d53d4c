import { useEffect } from 'react';

import type { PlatformService } from '../../../app/platform.ts';
import { useWidgets } from '../../../app/useWidgets.ts';
import { NoticeArea } from '../notices/NoticeArea.tsx';
import { BottomToolbar } from '../toolbar/BottomToolbar.tsx';
import { dialogs, followers } from './companions.ts';
import { ConferenceCenterInfo } from './ConferenceCenterInfo.tsx';
import { DialogPlace } from './DialogPlace.tsx';
import { TopLeftMenu } from './TopLeftMenu.tsx';
import { TopRightMenu } from './TopRightMenu.tsx';

import './overlay.css';

const classesFor = ({ getOrientation, isIOSApp, isMobile, isNotchPhone }: PlatformService) =>
  [
    'conference-ui-overlay',
    // The iOS app's picture lies behind the page.
    !isIOSApp() && 'conference-ui-overlay-black',
    isMobile() && 'is-mobile',
    isNotchPhone() && `notch-${getOrientation()}`,
  ]
    .filter(Boolean)
    .join(' ');

/** The layer of controls and words over the picture. It gives each part its place; they follow the call themselves. */
export function ConferenceOverlay() {
  const widgets = useWidgets();

  useEffect(() => {
    const life = new AbortController();
    for (const follow of followers) follow(widgets, life.signal);
    return () => life.abort();
  }, [widgets]);

  return (
    <div className={classesFor(widgets.platformService)}>
      {/* This comes first for the Tab key, too: where no picture is, people look for a way to share their own. */}
      <ConferenceCenterInfo />
      <BottomToolbar />
      <TopRightMenu />
      {!widgets.platformService.isSmartGlasses() && <TopLeftMenu />}
      <div className="conference-notification-portal-wrapper">
        <div id="conference-notification-portal" className="conference-notification-portal">
          <NoticeArea />
        </div>
      </div>
      {Object.entries(dialogs).map(([name, Dialog]) => (
        <DialogPlace key={name}>
          <Dialog />
        </DialogPlace>
      ))}
    </div>
  );
}
