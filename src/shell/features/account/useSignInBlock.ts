import { useEffect, useState } from 'react';

const TICK = 950;
/** The server counts whole seconds; a little later it surely agrees. */
const MARGIN = 2;

/** Counts down after too many wrong passwords. The block holds for one e-mail: typing another ends it. */
export function useSignInBlock(email: string) {
  const [block, setBlock] = useState({ until: 0, email: '' });
  const [now, setNow] = useState(0);

  const secondsLeft = block.email === email ? Math.max(0, Math.floor((block.until - now) / 1000)) : 0;
  const isBlocked = secondsLeft > 0;

  useEffect(() => {
    if (!isBlocked) return;
    const timer = setInterval(() => setNow(Date.now()), TICK);
    return () => clearInterval(timer);
  }, [isBlocked]);

  return {
    secondsLeft,
    start(blockTime: number) {
      setNow(Date.now());
      setBlock({ until: Date.now() + 1000 * (blockTime + MARGIN), email });
    },
  };
}
