import { useEffect, useState } from 'react';

import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useAccess } from '../../components/useAccess.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './cookieNotice.css';

/** Stays until it is accepted; closed, it comes back with the next news of what may be opened. */
export function CookieNotice() {
  const { broadcasts, storage } = useShell();
  const t = useTexts();
  const feature = useAccess();
  const [isClosed, setClosed] = useState(false);
  useEffect(() => broadcasts.on('features:updated', () => setClosed(false)), [broadcasts]);

  const cookie = feature.getFeature('COOKIE');
  if (isClosed || storage.data.cookie || !cookie.isAccessable()) return null;

  const accept = () => {
    storage.set('cookie', true);
    setClosed(true);
  };
  return (
    <section className="cookie-notice" aria-labelledby="cookie-notice-title">
      <h2 id="cookie-notice-title">{t(cookie.i18n ?? '')}</h2>
      <p>{t('views.cookie.text')}</p>
      <button type="button" className="bar-button" onClick={() => feature.open('COOKIE')}>
        {t('views.cookie.button.more')}
      </button>
      <button type="button" className="bar-button cookie-notice-accept" onClick={accept}>
        {t('views.cookie.button.accept')}
      </button>
      <IconButton icon="navigation:close" label={t('general.button.close')} onClick={() => setClosed(true)} />
    </section>
  );
}
