import type { Send } from '../../../protocol/contract.ts';
import type { CodeVersions } from '../../../protocol/problemReports.ts';

/**
 * The program around the page: a phone app, the desktop program, or the browser itself. A facility that is missing
 * here is one that this host doesn't offer.
 */
export interface Host {
  /** `ready` also reaches who asks after it happened; the browser never tells it. */
  on(event: HostEvent, listener: (event?: unknown) => void, options?: { signal?: AbortSignal }): void;
  /** Ends the app. */
  quit?(): void;
  hideSplash?(): void;
  push?: PushService;
  /** Gives the web view a cookie before the first request. */
  injectCookie?(cookie: { domain: string; name: string; path: string; value: string }): Promise<void>;
  /** Puts the host's own real-time media in the place of the page's. */
  installMedia?(): void;
  /** Gives that media the phone's loudspeaker and microphone back, which another sound has taken. */
  restartSound?(): void;
  /** Puts the host's own video views where their elements are now. */
  refreshVideos?(): void;
  switchTorch?(isOn: boolean): Promise<void>;
  /** Places a telephone call. */
  dial?(number: string): Promise<void>;
  share?(options: ShareOptions): Promise<void>;
  /** Opens the share sheet with a file of the device. */
  shareFile?(address: string): Promise<void>;
  files?: LocalFiles;
  /** Opens the camera, and resolves with the address of the photo. */
  takePhoto?(options: { allowEdit: boolean }): Promise<string>;
  /** The host's own recorder and player for the file at this path. */
  openSound?(path: string, listeners: SoundListeners): NativeSound;
  keepAwake?(isAwake: boolean): Promise<void>;
  isLowPower?(): Promise<boolean>;
  audioRoute?: { outputs(): Promise<string[]>; choose(id: string): Promise<void> };
  orientation?: { lock(orientation: string): Promise<void>; unlock(): void };
  openBrowser?(url: string, options?: { clearCookies?: boolean; closeCaption?: string }): InAppBrowser;
  /** Gives an address to the program of the device that is made for it; `features` as `window.open` takes them. */
  openOutside?(url: string, target: string, features: string): void;
  scanner?: CodeScanner;
  arView?: ArPlugin;
  hasNativeSocket?: boolean;
  permissions?: Permissions;
  /** The version of the installed program, whatever pages it carries. */
  appVersion?(): Promise<string>;
  codeUpdate?: CodeUpdate;
  /** Messages to and from the desktop program's main process. */
  messages?: {
    send: Send<ToDesktop>;
    on(name: 'launchUrl' | 'screenshare:stop', listener: (content: unknown) => void): void;
  };
  /** The desktop's screens and windows. */
  captureSources?(): Promise<CaptureSource[]>;
  /** What the widgets app reaches the host through; handed over as it is. */
  handOver?: { cordova?: unknown; plugins?: unknown; nodeRequire?: unknown };
}

/** What the desktop program understands. */
interface ToDesktop {
  /** It answers with `launchUrl`. */
  getLaunchUrl: void;
  reloadPage: void;
  'screenshare:show': Record<'sharingTranslation' | 'stopSharingTranslation' | 'hideTranslation', string>;
  'screenshare:hide': { stop: false };
  deleteAppData: void;
  'mainwindow:sourcechanged': { target: string };
}

export interface CaptureSource {
  id: string;
  name: string;
  thumbnail: { toDataURL(): string };
}

export type HostEvent = 'backbutton' | 'ready' | 'pause' | 'resume' | 'stop' | 'audioroute-changed';

export interface ShareOptions {
  message: string;
  subject: string;
  url: string;
  chooserTitle: string;
  files?: File[];
}

type Folder = 'cache' | 'temporary' | 'downloads';

/** The files of a phone. */
export interface LocalFiles {
  /** Their addresses, each with a slash at its end. */
  folders: Record<Folder, string>;
  read(address: string): Promise<Blob>;
  /** Takes another name where this one is taken, and resolves with the file's address. */
  write(folder: Folder, name: string, content: Blob): Promise<string>;
  remove(address: string): Promise<void>;
}

interface SoundListeners {
  /** A recording or a playing has ended. */
  onDone(): void;
  onError(error: unknown): void;
  /** 1 starting, 2 running, 3 paused, 4 stopped. */
  onStatus(status: number): void;
}

/** Times are in seconds; one that isn't known is negative. */
export interface NativeSound {
  startRecord(): void;
  stopRecord(): void;
  play(options: { numberOfLoops: number; playAudioWhenScreenIsLocked: boolean }): void;
  pause(): void;
  stop(): void;
  release(): void;
  setVolume(volume: string): void;
  seekTo(milliseconds: number): void;
  getDuration(): number;
  getCurrentPosition(tell: (position: number) => void): void;
}

/** What the device must allow before the client can work: camera, microphone, network … */
export interface Permissions {
  /** Asks the person first for what is missing. */
  areGranted(): Promise<boolean>;
  /** Opens the device's own page about this app. */
  openSettings(): void;
}

/** Puts newer pages into the app without a visit to the store. */
export interface CodeUpdate {
  versions(): Promise<CodeVersions>;
  /** Resolves when newer pages wait to be installed; everything else is an `UpdateFailure`. */
  fetch(): Promise<void>;
  install(): Promise<void>;
  /** Takes the pages from another place from now on. */
  configure(configuration: UpdateConfiguration): Promise<void>;
  /** Asks with this text whether to open the store, and does so. */
  requestStoreUpdate(text: string): Promise<void>;
}

export interface UpdateConfiguration {
  /** Address of a `chcp.json`. */
  'config-file': string;
}

export interface UpdateFailure {
  code: number;
  description?: string;
}

/** Launches the phone's native AR view. `done` hears whatever the view says from then on. */
export interface ArPlugin {
  sendMessage(
    target: string,
    method: string,
    message: string,
    done: (message: string) => void,
    failed: (error: unknown) => void,
  ): void;
}

/** Reads QR codes with a camera picture that the host draws behind the page. */
export interface CodeScanner {
  scan(): Promise<string>;
  stop(): void;
}

export interface InAppBrowser {
  /** A message from the loaded page, with the page's origin where the host tells it. */
  onMessage(listener: (data: unknown, origin?: string) => void): void;
  onExit(listener: () => void): void;
  close(): void;
}

export interface PushMessage {
  additionalData?: { category?: string; foreground?: boolean } & Record<string, unknown>;
}

export interface PushService {
  createChannel(channel: {
    id: string;
    description: string;
    importance: number;
    vibration: boolean;
  }): Promise<void>;
  register(options: Record<string, unknown>): PushRegistration;
}

export interface PushRegistration {
  on(
    event: 'registration',
    listener: (answer: { registrationId: string; registrationType: string }) => void,
  ): void;
  on(event: 'error', listener: (error: unknown) => void): void;
  /** `notification` is a delivered or tapped message; every other name is the callback of an action button. */
  on(event: string, listener: (message: PushMessage) => void): void;
}
