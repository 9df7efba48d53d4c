import { useEffect, useState } from 'react';

import { serverNow } from '../../../../shared/serverClock.ts';
import { useTexts } from '../../../app/useWidgets.ts';

import './controls.css';

/** As a time of day. A start that still lies ahead reads as zero. */
const elapsedSince = (time: number) => new Date(Math.max(0, serverNow() - time)).toISOString().slice(11, 19);

interface CallTimerProps {
  /** The start of the call, in milliseconds since 1970. */
  time?: number | null;
  isRecording?: boolean;
}

export function CallTimer({ time, isRecording }: CallTimerProps) {
  const t = useTexts();
  const [elapsed, setElapsed] = useState('00:00:00');

  useEffect(() => {
    if (!time || !Number.isFinite(time)) return;
    const refresh = () => setElapsed(elapsedSince(time));
    refresh();
    const timer = setInterval(refresh, 1000);
    return () => clearInterval(timer);
  }, [time]);

  return (
    <div className="timer" role="timer">
      {isRecording && (
        <>
          <span className="circle active" />
          <span className="visually-hidden">{t('conference.stream-selection.dialog.title')}</span>
        </>
      )}
      <span className="elapsed-time">{elapsed}</span>
    </div>
  );
}
