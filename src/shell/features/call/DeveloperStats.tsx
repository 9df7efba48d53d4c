import { useEffect, useState } from 'react';

import type { LiveMedia } from '../../../protocol/conference.ts';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

const SAMPLE_TIME = 750;

const sampleOf = ({ audio, video }: LiveMedia) => ({
  isReceivingAudio: audio.isReceiving,
  isReceivingVideo: video.isReceiving,
  isSendingAudio: audio.isSending && audio.isConnected,
  isSendingVideo: video.isSending && video.isConnected,
});

/** Shows in the development mode which way sound and picture flow. */
export function DeveloperStats() {
  const { sessionControl, storage } = useShell();
  const t = useTexts();
  const [isShown, setShown] = useState(storage.data.developmentMode);
  const [live, setLive] = useState(sessionControl.live.get);

  useEffect(() => {
    const timer = setInterval(() => {
      // The information centre switches the mode too, and stored settings tell of no change.
      setShown(storage.data.developmentMode);
      setLive(sessionControl.live.get());
    }, SAMPLE_TIME);
    return () => clearInterval(timer);
  }, [sessionControl, storage]);

  if (!isShown) return null;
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
      {Object.entries(sampleOf(live)).map(([name, value]) => (
        <div key={name}>{`${name}: ${value}`}</div>
      ))}
    </aside>
  );
}
