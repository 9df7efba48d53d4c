import { browserHost } from './browser.ts';
import type { Host } from './host.ts';

const HOST_PATIENCE = 2000;

/** `isOwnApp` is false in the web view of any other app, such as a mail program, where no host may ever answer. */
export function phoneHost({ isOwnApp }: { isOwnApp: boolean }): Host {
  const answered = new Promise<void>((resolve) => {
    document.addEventListener('deviceready', () => resolve());
    if (!isOwnApp) setTimeout(() => 'cordova' in globalThis || resolve(), HOST_PATIENCE);
  });
  // The plugins are there once the host has answered; no browser needs the code for them, which comes meanwhile.
  const ready = Promise.all([import('./phoneFacilities.ts'), answered])
    .then(([{ phoneFacilities }]) => Object.assign(host, phoneFacilities()))
    .catch(console.error);

  const host: Host = {
    ...browserHost(),
    on(name, listener, { signal } = {}) {
      // The host has its own `addEventListener`: it forgets those who came before it was ready, and ignores signals.
      void (name === 'ready' ? ready : answered).then(() => {
        if (signal?.aborted) return;
        if (name === 'ready') return listener();
        document.addEventListener(name, listener);
        signal?.addEventListener('abort', () => document.removeEventListener(name, listener));
      });
    },
  };
  return host;
}
