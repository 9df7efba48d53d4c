import type { Host } from './host.ts';

/** The browser takes the lock back whenever the page is hidden. */
function screenLock(): Host['keepAwake'] {
  let isWanted = false;
  let lock: WakeLockSentinel | undefined;
  const follow = async () => {
    if (isWanted && document.visibilityState === 'visible') lock = await navigator.wakeLock.request('screen');
    if (!isWanted) await lock?.release();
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
