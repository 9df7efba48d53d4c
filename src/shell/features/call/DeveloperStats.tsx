import { useState } from 'react';

import { IconButton } from '../../../ui/IconButton.tsx';
import { useValue } from '../../../ui/useValue.ts';
import { useShell } from '../../core/useShell.ts';
import { useTexts } from '../../core/useTexts.ts';

/** In the development mode: which way sound and picture flow. */
export function DeveloperStats() {
  const { sessionControl, storage } = useShell();
  const t = useTexts();
  const [isShown, setShown] = useState(storage.data.developmentMode);
  const { audio, video } = useValue(sessionControl.live);
  if (!isShown) return null;

  const sample = {
    isReceivingAudio: audio.isReceiving,
    isReceivingVideo: video.isReceiving,
    isSendingAudio: audio.isSending && audio.isConnected,
    isSendingVideo: video.isSending && video.isConnected,
  };
  const close = () => {
    storage.set('developmentMode', false);
    setShown(false);
  };
  return (
    <aside className="developer-stats">
      <header>
        {t('dialog.infocenter.button.toggleDeveloperOptions')}
        <IconButton icon="navigation:close" label={t('general.button.close')} onClick={close} />
      </header>
      {Object.entries(sample).map(([name, value]) => (
        <div key={name}>{`${name}: ${value}`}</div>
      ))}
    </aside>
  );
}
