import type { Host } from './host.ts';

export function browserHost(): Host {
  return {
    on() {},
    ...('share' in navigator && {
      share: ({ subject, message, url, files = [] }) =>
        navigator.share({ title: subject, text: message, url, files }),
    }),
  };
}
