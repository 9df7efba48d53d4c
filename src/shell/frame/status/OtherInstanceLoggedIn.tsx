import { useEffect, useState } from 'react';

import { pause } from '../../../shared/pause.ts';
import { StatusPage, WayOut } from '../../../ui/notices/StatusPage.tsx';
import { useSignOut } from '../../components/useSignOut.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

const RELOAD_DELAY = 1000;

/** The account went on elsewhere; here it rests until the person comes back. */
export default function OtherInstanceLoggedIn() {
  const { app, auth, connection, dialogs } = useShell();
  const t = useTexts();
  const signOut = useSignOut();
  const [wasLoggedIn] = useState(() => auth.isLoggedIn());

  useEffect(() => {
    connection.unregister();
    dialogs.cancelAll();
  }, [connection, dialogs]);

  const leave = async () => {
    if (!(await signOut({ isSure: true }))) return;
    await Promise.all([auth.whenSignedOut(), pause(RELOAD_DELAY)]);
    app.reload();
  };

  return (
    <StatusPage
      icon="devices_other"
      title={t('views.otherInstanceLoggedIn.heading.youHaveBeenDisconnected')}
      text={t('views.otherInstanceLoggedIn.text.yourAccountIsUsed')}
      waysOut={
        <>
          <WayOut onClick={() => app.reload()}>
            {t('views.otherInstanceLoggedIn.button.reloadApplication')}
          </WayOut>
          {wasLoggedIn && (
            <WayOut isPrimary={false} onClick={() => void leave()}>
              {t('views.shell.button.logout')}
            </WayOut>
          )}
        </>
      }
    >
      <p>{t('views.otherInstanceLoggedIn.text.cannotUseInstanceAnymore')}</p>
    </StatusPage>
  );
}
