/*
 * Switches the shell's sound on and off, and confirms each press with a toast. It draws from its
 * own copy of the muted state, read once when it mounts.
 */
import { useState } from 'react';

import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

export function SoundSwitch() {
  const { sound, toast } = useShell();
  const t = useTexts();
  const [isMuted, setMuted] = useState(sound.isMuted);

  const toggle = () => {
    if (isMuted) sound.unmute();
    else sound.mute();
    // Read back instead of flipped, so the icon and the toast show what the sound really is after
    // the call.
    const isNowMuted = sound.isMuted();
    setMuted(isNowMuted);
    toast.show({ text: `directive.sidenavigation.sound.${isNowMuted ? 'disabled' : 'enabled'}` });
  };
  return (
    <IconButton
      icon={isMuted ? 'av:volume_off' : 'av:volume_up'}
      label={t('feature.title.sound')}
      role="switch"
      aria-checked={!isMuted}
      onClick={toggle}
    />
  );
}
