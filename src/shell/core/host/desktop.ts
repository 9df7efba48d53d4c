import { pause } from '../../../shared/pause.ts';
import { browserHost } from './browser.ts';
import type { CaptureSource, Host } from './host.ts';

const LONGEST_LIST = 10_000;

interface MainProcess {
  send(name: string, content?: unknown): void;
  on(name: string, listener: (event: unknown, content: unknown) => void): void;
}

interface DesktopModule {
  ipcRenderer: MainProcess;
  desktopCapturer?: { getSources(options: object): Promise<CaptureSource[] | undefined> };
  remote?: { app: { getVersion(): string } };
}

type ModuleLoader = (name: 'electron') => DesktopModule;

/** The desktop program gives its pages a module loader; no browser has one. */
const moduleLoader = () =>
  (globalThis as { nodeRequire?: ModuleLoader; require?: ModuleLoader }).nodeRequire ??
  (globalThis as { require?: ModuleLoader }).require;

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
    ...(desktopCapturer && {
      async captureSources() {
        const thumbnailSize = { width: 250, height: 250 };
        const listing = desktopCapturer.getSources({ types: ['window', 'screen'], thumbnailSize });
        const sources = await Promise.race([listing, pause(LONGEST_LIST)]);
        if (!sources) throw new Error('Desktop-Capturer: No sources.');
        return sources;
      },
    }),
    ...(main && {
      messages: {
        send: (name, ...[content]) => main.send(name, content),
        on: (name, listener) => main.on(name, (_, content) => listener(content)),
      },
    }),
  };
}
