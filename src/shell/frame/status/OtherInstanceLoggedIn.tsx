import { useEffect, useState } from 'react';

import { StatusPage, WayOut } from '../../../ui/StatusPage.tsx';
import { useShell } from '../../core/useShell.ts';
import { useTexts } from '../../core/useTexts.ts';

/** The account went on elsewhere; here it rests until the person comes back. */
export default function OtherInstanceLoggedIn() {
  const { app, auth, connection, dialogs } = useShell();
  const t = useTexts();
  const [wasLoggedIn] = useState(() => auth.isLoggedIn());

  useEffect(() => {
    connection.unregister();
    dialogs.cancelAll();
  }, [connection, dialogs]);

  const signOut = async () => {
    await auth.logout();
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
            <WayOut isPrimary={false} onClick={() => void signOut()}>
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
