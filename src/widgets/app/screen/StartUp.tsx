import { useEffect, useState } from 'react';

import { FullscreenLoader } from '../../../ui/notices/Loader.tsx';
import { StatusPage, TryAgain, WayOut } from '../../../ui/notices/StatusPage.tsx';
import { useTexts } from '../useWidgets.ts';

const PATIENCE = 15_000;
/** Nobody hands anything over to a page that was opened alone. */
const PATIENCE_ALONE = 1000;

/** Shows while the shell's hand-over is awaited. The app may still open after the words. */
export function StartUp() {
  const t = useTexts();
  const isAlone = window.parent === window;
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const limit = setTimeout(setLate, isAlone ? PATIENCE_ALONE : PATIENCE, true);
    return () => clearTimeout(limit);
  }, [isAlone]);

  if (!isLate) return <FullscreenLoader />;
  // The language may not have arrived either: then the text table is empty.
  if (isAlone) {
    return (
      <StatusPage
        as="main"
        icon="search_off"
        title={t('general.status.not-found.title') || 'Page not found'}
        text={t('general.status.not-found.text') || 'The link may be old or incomplete.'}
        waysOut={
          <WayOut onClick={() => location.assign('/')}>
            {t('join.noaccess.text.gotodashboard') || 'Back to main menu'}
          </WayOut>
        }
      />
    );
  }
  return (
    <StatusPage
      as="main"
      icon="cloud_off"
      title={t('remote.service.alert.title.unreachable') || 'No connection'}
      text={
        t('remote.service.alert.description.unreachable') ||
        'The server cannot be reached. Please check your connection and try again.'
      }
      waysOut={
        <TryAgain retry={() => location.reload()}>{t('general.button.tryAgain') || 'Try again'}</TryAgain>
      }
    />
  );
}
