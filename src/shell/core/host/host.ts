/**
 * The program around the page: a phone app, the desktop program, or the browser itself. A facility that is missing
 * here is one that this host doesn't offer.
 */
export interface Host {
  /** `ready` also reaches who asks after it happened; the browser never tells it. */
  on(event: HostEvent, listener: (event?: unknown) => void): void;
  hideSplash?(): void;
  push?: PushService;
  /** Gives the web view a cookie before the first request. */
  injectCookie?(cookie: { domain: string; name: string; path: string; value: string }): Promise<void>;
  /** Puts the host's own real-time media in the place of the page's. */
  installMedia?(): void;
  share?(options: ShareOptions): Promise<void>;
  keepAwake?(isAwake: boolean): Promise<void>;
  isLowPower?(): Promise<boolean>;
  audioRoute?: { outputs(): Promise<string[]>; choose(id: string): Promise<void> };
  orientation?: { lock(orientation: string): Promise<void>; unlock(): void };
  openBrowser?(url: string, options?: { clearCookies?: boolean; closeCaption?: string }): InAppBrowser;
  /** Messages to and from the desktop program's main process. */
  messages?: {
    send(name: string, content?: unknown): void;
    on(name: string, listener: (content: any) => void): void;
  };
  /** What the widgets app reaches the host through; handed over as it is. */
  handOver?: { cordova?: unknown; plugins?: unknown; nodeRequire?: unknown };
}

export type HostEvent = 'ready' | 'pause' | 'resume' | 'stop' | 'audioroute-changed';

export interface ShareOptions {
  message: string;
  subject: string;
  url: string;
  chooserTitle: string;
  files?: File[];
}

export interface InAppBrowser {
  /** A message from the loaded page, with the page's origin where the host tells it. */
  onMessage(listener: (data: any, origin?: string) => void): void;
  onExit(listener: () => void): void;
  close(): void;
}

export interface PushMessage {
  additionalData?: { category?: string; foreground?: boolean } & Record<string, unknown>;
}

export interface PushService {
  isPermitted(): Promise<boolean>;
  createChannel(channel: {
    id: string;
    description: string;
    importance: number;
    vibration: boolean;
  }): Promise<void>;
  register(options: Record<string, unknown>): PushRegistration;
}

export interface PushRegistration {
  on(event: 'registration', listener: (answer: { id: string; type: string }) => void): void;
  on(event: 'error', listener: (error: unknown) => void): void;
  /** `notification` is a delivered or tapped message; every other name is the callback of an action button. */
  on(event: string, listener: (message: PushMessage) => void): void;
}
