import { useEffect, useState } from 'react';

import { serverNow } from '../shared/serverClock.ts';

/** The elapsed time, written as a time of day. A start that still lies ahead reads as zero. */
const elapsedSince = (time: number) => new Date(Math.max(0, serverNow() - time)).toISOString().slice(11, 19);

/** How long a call lasts; `since` is its start, in milliseconds since 1970. */
export function ElapsedTime({ since }: { since?: number | null }) {
  const [elapsed, setElapsed] = useState('00:00:00');

  useEffect(() => {
    if (!since || !Number.isFinite(since)) return;
    const refresh = () => setElapsed(elapsedSince(since));
    refresh();
    const timer = setInterval(refresh, 1000);
    return () => clearInterval(timer);
  }, [since]);

  return <span className="elapsed-time">{elapsed}</span>;
}
