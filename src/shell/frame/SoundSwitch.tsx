import { useState } from 'react';

import { Icon } from '../../ui/Icon.tsx';
import { useShell } from '../core/useShell.ts';
import { useTexts } from './useTexts.ts';

export function SoundSwitch() {
  const { sound, toast } = useShell();
  const t = useTexts();
  const [isMuted, setMuted] = useState(sound.isMuted);

  const toggle = () => {
    if (isMuted) sound.unmute();
    else sound.mute();
    const isNowMuted = sound.isMuted();
    setMuted(isNowMuted);
    toast.show({ text: `directive.sidenavigation.sound.${isNowMuted ? 'disabled' : 'enabled'}` });
  };
  return (
    <button
      type="button"
      role="switch"
      className="icon-button"
      title={t('feature.title.sound')}
      aria-label={t('feature.title.sound')}
      aria-checked={!isMuted}
      onClick={toggle}
    >
      <Icon name={isMuted ? 'av:volume_off' : 'av:volume_up'} />
    </button>
  );
}
