import { useEffect, useState } from 'react';

import { serverNow } from '../../shared/serverClock.ts';

const LOOK_AGAIN = 2000;

/** The time, for screens whose words or buttons follow the clock. */
export function useNow(): number {
  const [now, setNow] = useState(serverNow);
  useEffect(() => {
    const clock = setInterval(() => setNow(serverNow()), LOOK_AGAIN);
    return () => clearInterval(clock);
  }, []);
  return now;
}
