import { useEffect, useState } from 'react';

import './controls.css';

/** As a time of day. A start that lies ahead of this device's clock reads as zero. */
const elapsedSince = (time: number) => new Date(Math.max(0, Date.now() - time)).toISOString().slice(11, 19);

interface CallTimerProps {
  /** The start of the call, in milliseconds since 1970. */
  time?: number | null;
  isRecording?: boolean;
}

export function CallTimer({ time, isRecording }: CallTimerProps) {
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
      {isRecording && <span className="circle active" />}
      <span className="elapsed-time">{elapsed}</span>
    </div>
  );
}
