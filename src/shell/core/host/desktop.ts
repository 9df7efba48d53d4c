import { captureSources, moduleLoader } from '../../../media/desktopHost.ts';
import { browserHost } from './browser.ts';
import type { Host } from './host.ts';

export const isDesktopHost = (): boolean =>
  (globalThis as { process?: { versions?: { electron?: string } } }).process?.versions?.electron !==
    undefined || moduleLoader() !== undefined;

export function desktopHost(): Host {
  const nodeRequire = moduleLoader();
  const { ipcRenderer: main, remote, desktopCapturer } = nodeRequire?.('electron') ?? {};
  return {
    ...browserHost(),
    handOver: { nodeRequire },
    ...(remote && { appVersion: async () => remote.app.getVersion() }),
    ...(desktopCapturer && { captureSources: () => captureSources(250) }),
    ...(main && {
      messages: {
        send: (name, ...[content]) => main.send(name, content),
        on: (name, listener) => main.on(name, (_, content) => listener(content)),
      },
    }),
  };
}
