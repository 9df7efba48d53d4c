import { useEffect } from 'react';

import { useShell } from '../../core/useShell.ts';
import { useTexts } from '../../core/useTexts.ts';
import { awaitPermissions } from './awaitPermissions.ts';
import { StatusPage } from './StatusPage.tsx';

export default function PermissionsNotGranted() {
  const shell = useShell();
  const t = useTexts();
  const { permissions } = shell.host;

  useEffect(() => {
    const life = new AbortController();
    void awaitPermissions(shell, life.signal);
    return () => life.abort();
  }, [shell]);

  return (
    <StatusPage icon="action:lock" title={t('feature.title.permissions_not_granted')}>
      <p>{t('feature.description.permissions_not_granted')}</p>
      {permissions && (
        <button
          type="button"
          className="button is-primary"
          autoFocus
          onClick={() => permissions.openSettings()}
          vuzix-focus="true"
        >
          {t('views.permissionsNotGranted.goToDeviceSettings')}
        </button>
      )}
    </StatusPage>
  );
}
