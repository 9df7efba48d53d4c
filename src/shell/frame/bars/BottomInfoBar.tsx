import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { accessible, useAccess } from '../../components/useAccess.ts';
import { useTexts } from '../../core/texts/useTexts.ts';

import './bottomInfoBar.css';

/** What must be in reach even where the client can't go on. */
export function BottomInfoBar() {
  const t = useTexts();
  const feature = useAccess();
  const links = accessible(feature, ['INFORMATION_CENTER', 'LEGAL_NOTICE', 'PRIVACY_POLICY', 'COOKIE']);
  return (
    <footer className="bottom-info-bar is-visible">
      {links.map(({ id, i18n, icon }) => {
        const title = t(i18n ?? '');
        const open = () => feature.open(id, undefined, true);
        return id === 'INFORMATION_CENTER' ? (
          <IconButton key={id} icon={icon ?? ''} label={title} onClick={open} />
        ) : (
          <button key={id} type="button" className="bar-button" onClick={open}>
            {title}
          </button>
        );
      })}
    </footer>
  );
}
