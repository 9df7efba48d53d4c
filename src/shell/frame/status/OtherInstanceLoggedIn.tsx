import { useEffect, useState } from 'react';

import { useShell } from '../../core/useShell.ts';
import { useTexts } from '../../core/useTexts.ts';
import { StatusPage } from './StatusPage.tsx';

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
    <StatusPage icon="devices_other" title={t('views.otherInstanceLoggedIn.heading.youHaveBeenDisconnected')}>
      <p>{t('views.otherInstanceLoggedIn.text.yourAccountIsUsed')}</p>
      <p>{t('views.otherInstanceLoggedIn.text.cannotUseInstanceAnymore')}</p>
      <button type="button" className="button is-primary" onClick={() => app.reload()} vuzix-focus="true">
        {t('views.otherInstanceLoggedIn.button.reloadApplication')}
      </button>
      {wasLoggedIn && (
        <button type="button" className="button" onClick={() => void signOut()} vuzix-focus="true">
          {t('views.shell.button.logout')}
        </button>
      )}
    </StatusPage>
  );
}
