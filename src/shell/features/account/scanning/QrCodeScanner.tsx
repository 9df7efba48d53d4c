import { useEffect, useRef, useState } from 'react';

import { StageButton } from '../../../../ui/StageButton.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { leaveScanner, scanCode } from './scanCode.ts';

import './qrCodeScanner.css';

/** Signs in with the code that another device shows, or opens the page that a code names. */
export default function QrCodeScanner() {
  const shell = useShell();
  const { app } = shell;
  const t = useTexts();
  const video = useRef<HTMLVideoElement>(null);
  const [isRead, setRead] = useState(false);

  useEffect(() => {
    const life = new AbortController();
    void scanCode(shell, video.current!, life.signal, () => setRead(true));
    app.hideBackground();
    return () => {
      life.abort();
      app.resetBackground();
    };
  }, [shell, app]);

  const close = t('views.dialog.qrscanner.close');
  return (
    <main className="qrscanner">
      <video ref={video} id="camera-stream" playsInline muted aria-hidden="true" />
      <div className="qrscanner-overlay">
        <p>{t(isRead ? 'general.label.loading' : 'views.qrCodeScanner.label.hint')}</p>
      </div>
      <div className="qrscanner-toolbar">
        <StageButton icon="navigation:close" label={close} autoFocus onClick={() => leaveScanner(shell)} />
      </div>
    </main>
  );
}
