import { Icon } from '../../ui/Icon.tsx';
import { accessible, useAccess } from './useAccess.ts';
import { useTexts } from './useTexts.ts';

import './bottomInfoBar.css';

/** What must be in reach even where the client can't go on. */
export function BottomInfoBar() {
  const t = useTexts();
  const feature = useAccess();
  const links = accessible(feature, ['INFORMATION_CENTER', 'LEGAL_NOTICE', 'PRIVACY_POLICY', 'COOKIE']);
  return (
    <footer className="bottom-info-bar">
      {links.map(({ id, i18n, icon }) => {
        const title = t(i18n ?? '');
        const isIcon = id === 'INFORMATION_CENTER';
        return (
          <button
            key={id}
            type="button"
            className={isIcon ? 'icon-button' : 'bar-button'}
            onClick={() => feature.open(id, undefined, true)}
          >
            {isIcon ? <Icon name={icon ?? ''} label={title} /> : title}
          </button>
        );
      })}
    </footer>
  );
}
