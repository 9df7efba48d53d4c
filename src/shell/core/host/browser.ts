import type { Host } from './host.ts';

/** The browser takes the lock back whenever the page is hidden. */
function screenLock(): Host['keepAwake'] {
  let isWanted = false;
  let lock: Promise<WakeLockSentinel> | undefined;
  const follow = async () => {
    const former = lock;
    const isPossible = isWanted && document.visibilityState === 'visible';
    lock = isPossible ? navigator.wakeLock.request('screen') : undefined;
    // It may still be on its way, and would keep the screen on for good.
    await Promise.all([
      lock,
      former?.then(
        (held) => held.release(),
        () => {},
      ),
    ]);
  };
  document.addEventListener('visibilitychange', () => void follow().catch(console.warn));
  return (isAwake) => {
    isWanted = isAwake;
    return follow();
  };
}

/** Glasses wait for their host to be ready; tried in a browser, they may begin at once. */
export function browserHost({ isReady = false } = {}): Host {
  return {
    on(event, listener) {
      if (isReady && event === 'ready') setTimeout(listener);
    },
    ...('wakeLock' in navigator && { keepAwake: screenLock() }),
    ...('share' in navigator && {
      share: ({ subject, message, url, files = [] }) =>
        navigator.share({ title: subject, text: message, url, files }),
    }),
  };
}
