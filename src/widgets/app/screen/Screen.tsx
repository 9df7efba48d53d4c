import { useEffect, useState } from 'react';

import { hasNewBuild } from '../../../shared/requests/hasNewBuild.ts';
import { wasReloaded } from '../../../shared/wasReloaded.ts';
import { ErrorBoundary } from '../../../ui/notices/ErrorBoundary.tsx';
import { FullscreenLoader } from '../../../ui/notices/Loader.tsx';
import { StatusPage, TryAgain, WayOut } from '../../../ui/notices/StatusPage.tsx';
import type { Found } from '../addresses/routes.ts';
import { useTexts, useWidgets, useWidgetsState } from '../useWidgets.ts';

/** Sends a signed-out person back: the shell opens its start page. */
function LoggedOutFallback() {
  const { shellBridge } = useWidgets();
  // The phone apps open this page before the server has confirmed the last sign-in.
  const isConfirming = useWidgetsState(({ settings }) => Boolean(settings.token));
  useEffect(() => {
    if (!isConfirming) shellBridge.send('redirect-to-dashboard', {});
  }, [shellBridge, isConfirming]);
  return isConfirming && <FullscreenLoader />;
}

/** A screen whose code an update of the server has taken away comes with a fresh frame. */
function LostScreen() {
  const t = useTexts();
  const [isLost, setLost] = useState(false);

  useEffect(() => {
    void hasNewBuild(location.href).then((isNew) => {
      if (isNew && !wasReloaded()) location.reload();
      else setLost(true);
    });
  }, []);

  if (!isLost) return <FullscreenLoader />;
  return (
    <StatusPage
      as="main"
      icon="error"
      title={t('conference.error.message')}
      waysOut={<TryAgain retry={() => location.reload()}>{t('conference.error.retry')}</TryAgain>}
    />
  );
}

/** What stands where no screen can. */
const STATUS = {
  'not-authorized': { icon: 'lock', code: 403 },
  'not-found': { icon: 'search_off', code: 404 },
};

/** The screen of the current route, or what stands in its place. */
export function Screen({ found }: { found: Found }) {
  const { shellBridge, createLogger } = useWidgets();
  const t = useTexts();
  if (found.page === 'signed-out') return <LoggedOutFallback />;
  if (found.page !== 'screen') {
    return (
      <StatusPage
        as="main"
        {...STATUS[found.page]}
        title={t(`general.status.${found.page}.title`)}
        text={t(`general.status.${found.page}.text`)}
        waysOut={
          <WayOut onClick={() => shellBridge.send('redirect-to-dashboard', {})}>
            {t('join.noaccess.text.gotodashboard')}
          </WayOut>
        }
      />
    );
  }

  const { screen: Content, path } = found.route;
  return (
    <ErrorBoundary key={path} errorPage={<LostScreen />} onError={createLogger('Error Boundary').error}>
      <Content {...found.props} />
    </ErrorBoundary>
  );
}
