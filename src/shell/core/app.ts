/*
 * Builds the one object through which screens reach events, language, theme, title, sharing and
 * the device. Signals from the window, the host and the socket are all turned into events of a
 * single bus, and listeners hear them there whatever their source. Lasting choices such as theme
 * and language go into the shared `storage`, while passing conditions such as an open share sheet
 * go into `state`. Values are written before their event is fired, so a listener can read the new
 * ones. At the start the stored theme is applied before the bar colour is read from the styles.
 */
import type { LiveSocket } from '../../protocol/bridge.ts';
import type { ClientConfig } from '../../protocol/connection.ts';
import { copyText } from '../../shared/copyText.ts';
import { urlify, type TextPart } from '../../shared/links/links.ts';
import type { Readable } from '../../shared/state.ts';
import { LANGUAGES, dateLocaleOf, localeOf, preferredLanguage } from '../../shared/texts/texts.ts';
import { uuid } from '../../shared/uuid.ts';
import { createAppEvents, type AppState, type AppEventBus } from './appEvents.ts';
import { assignDeep } from './assignDeep.ts';
import type { Auth } from './auth/auth.ts';
import { createAudioRoute } from './devices/audioRoute.ts';
import type { Host, ShareOptions } from './host/host.ts';
import type { Toast } from './overlays/toast.ts';
import { palette } from './palette.ts';
import type { Platform } from './platform.ts';
import type { Logger } from './reports/logger.ts';
import type { Storage } from './storage/storage.ts';
import type { Texts } from './texts/texts.ts';
import { createTranslate, type Translate } from './texts/translate.ts';

/** The application service: event bus, languages, themes and small shared utilities. */
export interface App extends Pick<AppEventBus, 'onEvent' | 'removeEvent' | 'trigger'> {
  reload(): void;
  resetLocalAppSettings(): void;
  setLanguage(language?: { code: string }): void;
  getLanguages(): readonly { name: string; code: string }[];
  getLanguage(): string;
  translate: Translate;
  assignDeep: typeof assignDeep;
  uuid(): string;
  state: AppState;
  /** Tells of every change of `state`, for screens. */
  stateChanges: Readable<AppState>;
  keepAlive(): void;
  allowSleep(): void;
  colors(options?: Record<string, unknown>): unknown[];
  setTitle(text?: string): void;
  /** The page that shows stands first in the usual title. */
  namePage(name?: string): void;
  theme(name?: string): 'light' | 'dark';
  themes(): string[];
  hideBackground(): void;
  resetBackground(): void;
  canShare(): boolean;
  share(options: ShareOptions): void;
  objectToQueryString(record: Record<string, unknown>): string;
  urlify(text?: string): TextPart[];
  copy(text: string, event?: { target: EventTarget | null }): void;
  /**
   * Empty until the server has sent its first `client:config`, and then replaced as a whole with
   * each new one, so read it anew instead of keeping a reference.
   */
  config: ClientConfig;
  checkLowPowerMode(): Promise<boolean>;
  /**
   * Gives back the value itself when it is no `Date` or can't be formatted, so the result need not
   * be a string.
   */
  toLocaleString(value: unknown, options?: Intl.DateTimeFormatOptions): unknown;
  toLocaleDateString(value: unknown, options?: Intl.DateTimeFormatOptions): unknown;
  setMetaThemeColor(color?: string): void;
  overrideSink(force: boolean): void;
}

interface Needs {
  platform: Platform;
  /**
   * `messages`, `keepAwake`, `share` and `isLowPower` may be missing, and each use here must allow
   * for that.
   */
  host: Host;
  storage: Storage;
  logger: Logger;
  texts: Texts;
  toast: Pick<Toast, 'show'>;
  socket: Pick<LiveSocket, 'on'>;
  auth: Pick<Auth, 'resetLoginInformation'>;
  /** Tells the person that the phone saves power. */
  warnOfLowPower(): void;
  /** Tells the person that code didn't load. */
  failLate(error: unknown): void;
}

/**
 * Each name also makes a class on the root element, such as `dark-mode`, which style sheets may
 * rely on.
 */
const THEMES = ['dark', 'light'] as const;

/**
 * Names of window events on the left, of the app's events on the right. Browsers don't raise
 * `locationchange` themselves: it is heard only when some code dispatches it on the window.
 */
const WINDOW_EVENTS = {
  resize: 'resize',
  orientationchange: 'orientation',
  blur: 'blur',
  focus: 'focus',
  offline: 'offline',
  online: 'online',
  pagehide: 'stop',
  locationchange: 'locationchange',
} as const;

/**
 * These keep their names on the bus. `stop` can also come from the window's `pagehide`, so its
 * listeners can't tell the two apart.
 */
const HOST_EVENTS = ['ready', 'pause', 'resume', 'stop', 'audioroute-changed'] as const;

export function createApp(needs: Needs): App {
  const { platform, host, storage, logger, texts, toast, socket, auth, warnOfLowPower, failLate } = needs;
  // `fire` stays out of the returned object. It raises the app's own events, such as `config`,
  // which the public `trigger` refuses.
  const { fire, ...events } = createAppEvents(logger);
  const application = logger.custom('application');
  const isInBrowser = !platform.isPhoneApp && !platform.desktopApp;
  texts.language.watch(() => {
    document.documentElement.lang = localeOf(texts.language.get());
  });

  function format(value: unknown, kind: 'date' | 'date and time', options?: Intl.DateTimeFormatOptions) {
    if (!(value instanceof Date)) return value;
    const locale = dateLocaleOf(texts.language.get());
    try {
      return kind === 'date'
        ? value.toLocaleDateString(locale, options)
        : value.toLocaleString(locale, options);
    } catch (error) {
      const what = kind === 'date' ? 'locale date string' : 'locale string';
      application(`Could not format date to ${what}. ${String(error)}`);
      return value;
    }
  }

  let pageName = '';
  // Put together at each call, as the page changes. Empty parts drop out with their dash: page
  // "Files" and name "App" without a slogan give "Files - App".
  const usualTitle = () => [pageName, storage.app.name, storage.app.slogan].filter(Boolean).join(' - ');

  // Only a browser page is compared with the server address; in the phone and desktop apps the
  // flag is always false. It runs at the start and on each `locationchange`, and fires again each
  // time the two still differ.
  function checkHostname() {
    const isForeign = isInBrowser && location.origin !== storage.data.credentials.hostname;
    storage.states.hostnameMissmatch = isForeign;
    if (isForeign) fire('hostnamemissmatch');
  }

  function setBackground(background: string, image: string) {
    for (const { style } of [document.body, document.documentElement]) {
      style.backgroundColor = background;
      style.backgroundImage = image;
    }
  }

  const app: App = {
    ...events,
    config: {},
    // In the phone apps the address is cut before its route, so "index.html#!/files" loads
    // "index.html" and replaces the entry in the history. The desktop host reloads by itself when
    // told, and a browser goes to the root.
    reload() {
      if (platform.desktopApp) host.messages?.send('reloadPage');
      else if (platform.iOSApp || platform.androidApp) location.replace(location.href.split('#!/')[0] ?? '');
      else location.assign('/');
    },
    resetLocalAppSettings() {
      auth.resetLoginInformation();
      storage.resetDefaults();
    },
    setLanguage(language) {
      const code = language?.code ?? preferredLanguage(navigator.languages);
      // Nothing is kept or told until the texts are in use, and nothing at all when `use` answers
      // false. The code is stored before the event, so listeners find it there. A failed load goes
      // to `failLate` and leaves the stored language alone.
      texts.use(code).then((isInUse) => {
        if (!isInUse) return;
        storage.data.selectedLanguage = code;
        fire('languagechange', code);
      }, failLate);
    },
    getLanguages: () => LANGUAGES,
    getLanguage: () => texts.language.get(),
    translate: createTranslate(texts),
    assignDeep,
    uuid,
    // Without `keepAwake` the whole chain is skipped, including `catch`.
    keepAlive: () => void host.keepAwake?.(true).catch(logger.error),
    allowSleep: () => void host.keepAwake?.(false).catch(logger.error),
    colors: palette,
    setTitle(text) {
      document.title = text || usualTitle();
    },
    namePage(name = '') {
      // A title with other news, such as who is calling, stays.
      const isUsual = document.title === usualTitle();
      // Must come after the comparison above: with the new name already set, the usual title would
      // no longer match the one that shows, and the title would never change.
      pageName = name;
      if (isUsual) app.setTitle();
    },
    theme(name) {
      const chosen = THEMES.find((theme) => theme === name?.toLowerCase());
      if (chosen) {
        for (const theme of THEMES)
          document.documentElement.classList.toggle(`${theme}-mode`, theme === chosen);
        storage.data.theme = chosen;
      }
      // Fires even when no theme was chosen or the name is unknown. A listener should therefore
      // read the stored theme and not call `theme()`, which would fire again without end.
      fire('theme-changed', storage.data.theme);
      return storage.data.theme;
    },
    themes: () => [...THEMES],
    hideBackground: () => setBackground('transparent', 'none'),
    // Empty strings remove the inline styles, so the style sheets apply again.
    resetBackground: () => setBackground('', ''),
    canShare: () => host.share !== undefined,
    share(options) {
      const { message, subject, url, chooserTitle } = options;
      // All four texts are required; if one is empty, nothing opens and nobody is told.
      if (!host.share || !message || !subject || !url || !chooserTitle) return;
      app.state.inIntent = true;
      // `catch` stands before `finally`, so a rejected share is logged and `inIntent` is reset
      // either way.
      host
        .share(options)
        .catch((error) => logger.error('Error while sharing:', error))
        .finally(() => {
          app.state.inIntent = false;
        });
    },
    // Values go through `String`, so a list is joined by commas, `{ ids: [1, 2] }` gives
    // "ids=1%2C2", and `undefined` is written out as a word.
    objectToQueryString: (record) =>
      Object.entries(record)
        .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
        .join('&'),
    urlify,
    copy(text, event) {
      // Selects the contents of the element that was clicked, before it is known whether copying
      // works.
      if (event?.target instanceof Node) getSelection()?.selectAllChildren(event.target);
      copyText(text).then(
        () => toast.show({ text: 'general.label.copied' }),
        (error) => {
          logger.error('Nothing was copied.', error);
          toast.show({ text: 'general.label.notCopied', type: 'error' });
        },
      );
    },
    async checkLowPowerMode() {
      // A host that can't tell and a question that failed both give `undefined`, which counts as
      // not low.
      const isLow = await host.isLowPower?.().catch((error: Error) => {
        logger.error(`Low-Power-Mode: ${error.message}`);
      });
      app.state.lowPowerMode = isLow === true;
      if (isLow) {
        application(
          'Device is running in low power mode. You may have to anticipate limitations in its use.',
        );
        warnOfLowPower();
      }
      return isLow === true;
    },
    toLocaleString: (value, options) => format(value, 'date and time', options),
    toLocaleDateString: (value, options) => format(value, 'date', options),
    setMetaThemeColor(color) {
      // The style variable must hold bare channels: "20, 30, 40, 1" becomes "rgba(20, 30, 40, 1)".
      // If it is empty or "transparent", opaque white is used. A given `color` is taken as it is.
      const bar = getComputedStyle(document.body).getPropertyValue('--navbar-top-background').trim();
      const content = color ?? `rgba(${bar && bar !== 'transparent' ? bar : '255, 255, 255, 1'})`;
      document.querySelector('meta[name="theme-color"]')?.setAttribute('content', content);
    },
    overrideSink: createAudioRoute(host, storage, logger),
  };

  for (const name of HOST_EVENTS) host.on(name, (event) => fire(name, event));
  for (const [name, event] of Object.entries(WINDOW_EVENTS))
    addEventListener(name, (detail) => fire(event, detail));
  app.setTitle();
  app.theme(storage.data.theme);
  // Comes after the theme, because the variable it reads may depend on the class set there.
  app.setMetaThemeColor();
  // Power mode is asked for after each return to the app, not during this start.
  app.onEvent('resume', () => void app.checkLowPowerMode());
  checkHostname();
  app.onEvent('locationchange', checkHostname);
  // Both copies are replaced before the event, so listeners may read either.
  socket.on('client:config', (config) => {
    app.config = config;
    storage.data.config = config;
    fire('config', config);
  });
  app.onEvent('audioroute-changed', () => app.overrideSink(false));
  app.overrideSink(true);
  return app;
}
