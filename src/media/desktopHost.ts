import { inTime } from '../shared/pause.ts';

const LONGEST_LIST = 10_000;

interface HostImage {
  toDataURL(): string;
}

/** A screen or a window; its `id` says which. */
export interface CaptureSource {
  id: string;
  name: string;
  thumbnail: HostImage;
  appIcon?: HostImage | null;
}

interface OpenFile {
  /** Writes behind what was written before. */
  writeFile(content: Uint8Array): Promise<void>;
  close(): Promise<void>;
}

interface DesktopModules {
  electron: {
    ipcRenderer?: {
      send(name: string, content?: unknown): void;
      on(name: string, listener: (event: unknown, content: unknown) => void): void;
    };
    remote?: { app: { getVersion(): string } };
    desktopCapturer?: {
      getSources(options: {
        types: ('window' | 'screen')[];
        thumbnailSize: { width: number; height: number };
        fetchWindowIcons?: boolean;
      }): Promise<CaptureSource[]>;
    };
    shell: { openPath(path: string): Promise<string> };
  };
  fs: {
    promises: {
      mkdir(path: string): Promise<void>;
      open(path: string, flags: string): Promise<OpenFile>;
      unlink(path: string): Promise<void>;
    };
  };
  os: { homedir(): string };
  path: { join(...parts: string[]): string };
}

type ModuleLoader = <Name extends keyof DesktopModules>(name: Name) => DesktopModules[Name];

/** The desktop program gives its pages a module loader; no browser has one. */
export function moduleLoader(): ModuleLoader | undefined {
  const page = globalThis as { nodeRequire?: ModuleLoader; require?: ModuleLoader };
  return page.nodeRequire ?? page.require;
}

/** Throws on every other host. */
export const desktopModule: ModuleLoader = (name) => {
  const load = moduleLoader();
  if (!load) throw new Error('This is not the desktop program.');
  return load(name);
};

/** Newer programs list their screens for no page: the browser's own picker is left to them. */
export function hasCaptureSources(): boolean {
  try {
    return Boolean(desktopModule('electron').desktopCapturer);
  } catch {
    return false;
  }
}

export async function captureSources(thumbnailSide: number, fetchWindowIcons = false) {
  const { desktopCapturer } = desktopModule('electron');
  if (!desktopCapturer) throw new Error('Missing Desktop-Capturer.');
  const thumbnailSize = { width: thumbnailSide, height: thumbnailSide };
  const listing = desktopCapturer.getSources({
    types: ['window', 'screen'],
    thumbnailSize,
    fetchWindowIcons,
  });
  const sources = await inTime(listing, LONGEST_LIST);
  if (!sources) throw new Error('The program did not list its screens.');
  // The operating system lists its own dot, which shows a capture, as a window.
  return sources.filter(({ id, name }) => !(id.includes('window') && name === 'StatusIndicator'));
}
