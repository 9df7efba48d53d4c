import { useEffect, type ReactNode } from 'react';

import { useValue } from '../../ui/hooks/useValue.ts';
import { lazyPart } from '../../ui/lazyPart.tsx';
import { Apart } from '../components/Place.tsx';
import { useShell } from '../core/useShell.ts';
import { BottomInfoBar } from './bars/BottomInfoBar.tsx';
import { TopBar } from './bars/TopBar.tsx';
import { TopBarButtons } from './bars/TopBarButtons.tsx';
import { startFirstSpeedTest } from './firstSpeedTest.ts';
import { CookieNotice } from './hosts/CookieNotice.tsx';
import { OfflineNotice } from './hosts/OfflineNotice.tsx';
import { BottomNavigationBar } from './navigation/BottomNavigationBar.tsx';
import { SidePanels } from './navigation/SidePanels.tsx';
import { useFullscreen } from './useFullscreen.ts';
import { useGlassesDialog } from './useGlassesDialog.ts';

import './shell.css';
import '../../ui/settles.css';

const GlassesButtons = lazyPart(() => import('./bars/GlassesButtons.tsx'));

interface ShellProps {
  /** A page without it, such as a call, has just gone. */
  isBack?: boolean;
  children: ReactNode;
}

/** The frame around most pages. It stays while they change inside it. */
export function Shell({ isBack, children }: ShellProps) {
  const shell = useShell();
  const { pages, panels, platform, router } = shell;
  const page = useValue(router.current)?.name ?? '';
  const isDeadEnd = pages.routeOf(page)?.isDeadEnd === true;
  const isFullscreen = useFullscreen();
  const isCovered = useValue(panels.open) !== null;
  const { isDialogOpen, openDialog } = useGlassesDialog();

  useEffect(() => {
    const life = new AbortController();
    startFirstSpeedTest(shell, life.signal);
    return () => life.abort();
  }, [shell]);

  const buttons = platform.vuzix ? (
    <Apart>
      <GlassesButtons openDialog={openDialog} />
    </Apart>
  ) : (
    <TopBarButtons />
  );
  return (
    <>
      {/* `is-web`, like some classes of the bars, is there for the style sheets that installations bring. */}
      <div className={platform.isPhoneApp ? 'shell' : 'shell is-web'} inert={isCovered}>
        {!isDeadEnd && <OfflineNotice />}
        {!isFullscreen && !isDialogOpen && <TopBar isDisabled={isDeadEnd}>{!isDeadEnd && buttons}</TopBar>}
        {!isDialogOpen && (
          <div id="shell-content-wrapper" className={platform.vuzix ? 'is-smartglasses' : undefined}>
            <main id="shell-child-ui-view">{children}</main>
          </div>
        )}
        {!platform.vuzix && (
          <>
            <CookieNotice />
            {/* After a call it comes where "Hang up" was, and perhaps under a second tap. */}
            {!isFullscreen && (
              <div id="shell-bottom-navigation" className={isBack ? 'settles' : undefined}>
                {isDeadEnd ? <BottomInfoBar /> : <BottomNavigationBar />}
              </div>
            )}
          </>
        )}
      </div>
      <SidePanels />
    </>
  );
}
