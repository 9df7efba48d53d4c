import { useEffect, useState } from 'react';

import { serverNow } from '../../shared/serverClock.ts';

const LOOK_AGAIN = 2000;

/** For long lists, which cost time to draw. */
export const SELDOM = 10_000;

/** The time, for screens whose words or buttons follow the clock. */
export function useNow(lookAgain = LOOK_AGAIN): number {
  const [now, setNow] = useState(serverNow);
  useEffect(() => {
    const clock = setInterval(() => setNow(serverNow()), lookAgain);
    return () => clearInterval(clock);
  }, [lookAgain]);
  return now;
}
