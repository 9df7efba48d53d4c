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
    on(name, listener, options) {
      if (name === 'ready') void ready.then(() => options?.signal?.aborted || listener());
      else document.addEventListener(name, listener, options);
    },
  };
  return host;
}
