import { useEffect, useState } from 'react';

const LOOK_AGAIN = 2000;

/** The time, for screens whose words or buttons follow the clock. */
export function useNow(): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const clock = setInterval(() => setNow(Date.now()), LOOK_AGAIN);
    return () => clearInterval(clock);
  }, []);
  return now;
}
