import { useEffect, useState } from 'react';

import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { createOfflineNotice } from './offlineNotice.ts';

import './offlineNotice.css';

export function OfflineNotice({ fixed = false }: { fixed?: boolean }) {
  const shell = useShell();
  const t = useTexts();
  const [notice] = useState(() => createOfflineNotice(shell));
  const shown = useValue(notice.shown);
  useEffect(() => notice.start(), [notice]);

  const text = t('dialog.offline.text.noInternetConnection');
  return (
    <output className={fixed ? 'offline fixed' : 'offline'}>
      {shown === 'notice' && (
        <span className="offline-notice">
          <Icon name="alert:warning" />
          <span>{text}</span>
          <IconButton icon="navigation:close" label={t('general.button.close')} onClick={notice.toggle} />
        </span>
      )}
      {shown === 'bar' && (
        <button type="button" className="offline-bar" aria-label={text} onClick={notice.toggle} />
      )}
    </output>
  );
}
