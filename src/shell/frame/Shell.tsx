import { useEffect } from 'react';
import type { ReactNode } from 'react';

import { useValue } from '../../ui/useValue.ts';
import { useShell } from '../core/useShell.ts';
import { startFirstSpeedTest } from './firstSpeedTest.ts';
import { OfflineNotice } from './OfflineNotice.tsx';
import { TopBar } from './TopBar.tsx';

/** Dead ends: there is nowhere to go from here but through the page's own buttons. */
const pagesWithoutNavigation = [
  'PERMISSIONS_NOT_GRANTED',
  'UPDATE_REQUIRED',
  'BROWSER_NOT_SUPPORTED',
  'OTHER_INSTANCE_LOGGED_IN',
];

/** The frame around most pages. It stays while they change inside it. */
export function Shell({ children }: { children: ReactNode }) {
  const shell = useShell();
  const page = useValue(shell.router.current)?.name ?? '';
  const isDeadEnd = pagesWithoutNavigation.includes(page);

  useEffect(() => {
    const life = new AbortController();
    startFirstSpeedTest(shell, life.signal);
    return () => life.abort();
  }, [shell]);

  return (
    <div className="shell">
      {!isDeadEnd && <OfflineNotice />}
      <TopBar isDisabled={isDeadEnd} />
      <main id="shell-child-ui-view">{children}</main>
    </div>
  );
}
