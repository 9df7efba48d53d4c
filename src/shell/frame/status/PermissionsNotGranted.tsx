/*
 * Tells the person that permissions are missing while awaitPermissions runs in the background for
 * as long as the page stands. The way out depends on the host: the device settings if it offers
 * `permissions`, a reload otherwise.
 */
import { useEffect } from 'react';

import { StatusPage, WayOut } from '../../../ui/notices/StatusPage.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { awaitPermissions } from './awaitPermissions.ts';

export default function PermissionsNotGranted() {
  const shell = useShell();
  const t = useTexts();
  const { app } = shell;
  const { permissions } = shell.host;

  useEffect(() => {
    // Ties the waiting to this page: leaving it aborts the signal, which tells awaitPermissions
    // that its result is no longer wanted.
    const life = new AbortController();
    void awaitPermissions(shell, life.signal);
    return () => life.abort();
  }, [shell]);

  return (
    <StatusPage
      icon="action:lock"
      title={t('feature.title.permissions_not_granted')}
      text={t('feature.description.permissions_not_granted')}
      waysOut={
        permissions ? (
          <WayOut autoFocus onClick={() => permissions.openSettings()}>
            {t('views.permissionsNotGranted.goToDeviceSettings')}
          </WayOut>
        ) : (
          <WayOut onClick={() => app.reload()}>
            {t('views.otherInstanceLoggedIn.button.reloadApplication')}
          </WayOut>
        )
      }
    />
  );
}
