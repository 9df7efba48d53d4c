import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { Progress } from '../../../ui/notices/Progress.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { probeCameras, withFindings, workingFacings } from './probing.ts';

import './resolutionTest.css';

/** Finds out once which sizes a phone's cameras deliver, and closes by itself. */
export default function ResolutionTest({ close }: DialogProps) {
  const { logger, qosProvider, storage } = useShell();
  const t = useTexts();
  const video = useRef<HTMLVideoElement>(null);
  const [percent, setPercent] = useState(0);

  const run = useEffectEvent(async (screen: HTMLVideoElement) => {
    try {
      const { findings, isVerified, torches } = await probeCameras(screen, setPercent);
      logger.log('Resolutions front/back', findings.user, findings.environment, isVerified, torches);
      storage.set('qualitySettings', withFindings(qosProvider.qualitySettings, findings));
      logger.log('Probing completed');
      const facings = new Set([...storage.data.possibleFacingModes, ...workingFacings(findings)]);
      storage.set('possibleFacingModes', [...facings]);
      if (torches.length > 0) storage.set('torchConstraints', torches);
    } catch (error) {
      logger.error(error);
    }
    close();
  });

  useEffect(() => {
    if (video.current) void run(video.current);
  }, []);

  const title = t('dialog.resolutionTest.heading.nowProbing');
  return (
    <DialogFrame title={title}>
      <p>{t('dialog.resolutionTest.text.saveAndProbed')}</p>
      <video
        id="video-resolution-test"
        className="resolution-test-picture"
        ref={video}
        autoPlay
        muted
        playsInline
      />
      <Progress label={title} percent={percent} />
    </DialogFrame>
  );
}
