import { useEffect, useEffectEvent, useState } from 'react';

import { DialogBar } from '../../ui/dialogs/DialogBar.tsx';
import { DialogWindow } from '../../ui/dialogs/DialogWindow.tsx';
import { Loader } from '../../ui/notices/Loader.tsx';
import { useTexts } from '../core/texts/useTexts.ts';
import { useShell } from '../core/useShell.ts';

import './qrcodeView.css';

interface QrcodeViewProps {
  /** What the code says, or its picture as a data address. */
  data: string;
  /** A text key. */
  title: string;
  isVisible: boolean;
  onClose(): void;
}

const WIDTH = 960;

/** A code that fills the screen, so that another device can read it from afar. */
export function QrcodeView({ data, title, isVisible, onClose }: QrcodeViewProps) {
  const t = useTexts();
  const picture = usePicture(data, isVisible, onClose);
  if (!isVisible) return null;
  return (
    <DialogWindow onClose={onClose} fullScreen>
      <DialogBar title={t(title)} onClose={onClose} />
      <div className="qr-code">
        {picture ? <img src={picture} alt="QR-Code" title={t(title)} /> : <Loader size="big" />}
      </div>
    </DialogWindow>
  );
}

/** The server draws each text once. */
function usePicture(data: string, isWanted: boolean, onFailure: () => void): string | undefined {
  const { http, logger, toast } = useShell();
  const [drawn, setDrawn] = useState({ data: '', picture: '' });
  const isPicture = data.startsWith('data:image');
  const isMissing = isWanted && data !== '' && !isPicture && drawn.data !== data;

  const fail = useEffectEvent((error: unknown) => {
    logger.error(error);
    toast.show({ text: 'general.label.error', type: 'error' });
    onFailure();
  });

  useEffect(() => {
    if (!isMissing) return;
    const life = new AbortController();
    const body = { data, options: { width: WIDTH } };
    http.call('POST /api/qrcode', { body, signal: life.signal }).then(
      (picture) => setDrawn({ data, picture }),
      (error) => {
        if (!life.signal.aborted) fail(error);
      },
    );
    return () => life.abort();
  }, [data, isMissing, http]);

  if (isPicture) return data;
  return drawn.data === data ? drawn.picture : undefined;
}
