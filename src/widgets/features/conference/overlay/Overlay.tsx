import { useEffect } from 'react';

import { useWidgets } from '../../../app/useWidgets.ts';
import { NoticeArea } from '../notices/NoticeArea.tsx';
import { Toolbar } from '../toolbar/Toolbar.tsx';
import { dialogs, followers } from './companions.ts';
import { ConferenceCenterInfo } from './ConferenceCenterInfo.tsx';
import { DialogPlace } from './DialogPlace.tsx';
import { TopLeftMenu } from './TopLeftMenu.tsx';
import { TopRightMenu } from './TopRightMenu.tsx';

import './overlay.css';

/** The layer of controls and words over the picture. It gives each part its place; they follow the call themselves. */
export function Overlay() {
  const widgets = useWidgets();

  useEffect(() => {
    const life = new AbortController();
    for (const follow of followers) follow(widgets, life.signal);
    return () => life.abort();
  }, [widgets]);

  return (
    <div className="conference-ui-overlay">
      <Toolbar />
      <ConferenceCenterInfo />
      <TopRightMenu />
      {!widgets.platformService.isSmartGlasses() && <TopLeftMenu />}
      <NoticeArea />
      {Object.entries(dialogs).map(([name, Dialog]) => (
        <DialogPlace key={name}>
          <Dialog />
        </DialogPlace>
      ))}
    </div>
  );
}
