import type { Host } from './host.ts';

/** Glasses wait for their host to be ready; tried in a browser, they may begin at once. */
export function browserHost({ isReady = false } = {}): Host {
  return {
    on(event, listener) {
      if (isReady && event === 'ready') setTimeout(listener);
    },
    ...('share' in navigator && {
      share: ({ subject, message, url, files = [] }) =>
        navigator.share({ title: subject, text: message, url, files }),
    }),
  };
}
