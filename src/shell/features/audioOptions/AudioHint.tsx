import { useEffect, useEffectEvent, useState } from 'react';

import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { Progress } from '../../../ui/notices/Progress.tsx';
import { StoredHtml } from '../../../ui/stored/StoredHtml.tsx';
import { useCallEnd } from '../../components/useCallEnd.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';

const TICK = 100;
const FULL = 100;

/** Tells that the line is too slow for sound, and goes by itself. Nothing opens it yet. */
export function AudioHint({ close }: DialogProps) {
  const t = useTexts();
  const [progress, setProgress] = useState(0);
  const end = useEffectEvent(() => close());
  useCallEnd(close);

  useEffect(() => {
    let ticks = 0;
    const timer = setInterval(() => (++ticks > FULL ? end() : setProgress(ticks)), TICK);
    return () => clearInterval(timer);
  }, []);

  const seconds = Math.ceil(((FULL - progress) * TICK) / 1000);
  const [before, after] = t('dialog.audioHint.text.closingIn', { time_remaining: '\n' }).split('\n');
  const title = t('dialog.audioHint.heading.audioInformation');
  return (
    <DialogFrame title={title} onClose={close}>
      <h3>{t('dialog.audioHint.text.audioIsDeactivated')}</h3>
      <p>{t('dialog.audioHint.text.dueToBandwidthLimitations')}</p>
      <StoredHtml html={t('dialog.audioHint.text.joinTheAudioConference')} />
      <Progress label={title} percent={progress} />
      <p>
        {before}
        <b>{seconds}</b>
        {after}
      </p>
    </DialogFrame>
  );
}
