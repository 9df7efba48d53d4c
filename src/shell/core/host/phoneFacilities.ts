import type { CodeVersions } from '../../../protocol/problemReports.ts';
import type { ArPlugin, Host, PushRegistration, UpdateConfiguration, UpdateFailure } from './host.ts';
import { phoneFiles } from './phoneFiles.ts';
import { phonePermissions, type PermissionPlugins } from './phonePermissions.ts';

type Done<Answer = void> = (answer: Answer) => void;
type Failed = (error: unknown) => void;
type Outcome<Answer = void> = (failure: UpdateFailure | null, answer: Answer) => void;

interface BrowserView extends EventTarget {
  close(): void;
}

/** What the phone apps' plugins put on the page. Each may be missing. */
interface Plugins {
  cordova?: {
    getAppVersion?: { getVersionNumber(): Promise<string> };
    InAppBrowser?: { open(url: string, target: string, options?: string): BrowserView };
    plugins?: PermissionPlugins & {
      audioroute?: {
        currentOutputs(done: Done<string[]>, failed: Failed): void;
        overrideOutput(id: string, done: Done, failed: Failed): void;
      };
      iosrtc?: { registerGlobals(): void; initAudioDevices?(): void; refreshVideos?(): void };
    };
  };
  plugins?: {
    socialsharing?: { shareWithOptions(options: object, done: Done, failed: Failed): void };
    flashlight?: Record<'switchOn' | 'switchOff', (done: Done, failed: Failed) => void>;
    CallNumber?: { callNumber(done: Done, failed: Failed, number: string, skipsAppChoice: boolean): void };
    insomnia?: Record<'keepAwake' | 'allowSleepAgain', (done: Done, failed: Failed) => void>;
  };
  chcp?: {
    getVersionInfo(done: Outcome<CodeVersions>): void;
    fetchUpdate(done: Outcome): void;
    installUpdate(done: Outcome): void;
    configure(configuration: UpdateConfiguration, done: Outcome): void;
    requestApplicationUpdate(text: string, done: Done, declined: Failed): void;
  };
  QRScanner?: {
    scan(done: (error: unknown, text: string) => void): void;
    show(): void;
    cancelScan(): void;
    hide(): void;
    destroy(): void;
  };
  PushNotification?: {
    init(options: object): PushRegistration;
    createChannel(done: Done, failed: Failed, channel: object): void;
  };
  PowerOptimization?: { IsLowPowerMode(): Promise<boolean> };
  WKWebViewInjectCookie?: {
    injectCookie(domain: string, path: string, name: string, value: string, done: Done, failed: Failed): void;
  };
  UnityAR?: ArPlugin;
  device?: { version?: string };
  CordovaWebsocketPlugin?: object;
  splashscreen?: { hide(): void };
  app?: { exitApp(): void };
}

const answerOf = <Answer = void>(ask: (done: Done<Answer>, failed: Failed) => void) =>
  new Promise<Answer>(ask);

const outcomeOf = <Answer = void>(ask: (done: Outcome<Answer>) => void) =>
  answerOf<Answer>((done, failed) => ask((failure, answer) => (failure ? failed(failure) : done(answer))));

/** What the plugins can do, as a host offers it. */
export function phoneFacilities(): Partial<Host> {
  const page = globalThis as Plugins;
  const { app, splashscreen } = navigator as Plugins;
  const { chcp, cordova, plugins, PushNotification, PowerOptimization, QRScanner, WKWebViewInjectCookie } =
    page;
  const { audioroute, iosrtc } = cordova?.plugins ?? {};
  const { socialsharing, insomnia, flashlight, CallNumber } = plugins ?? {};
  const browser = cordova?.InAppBrowser;
  const appVersion = cordova?.getAppVersion;
  const websocket = page.CordovaWebsocketPlugin;
  // The widgets app is given `cordova` alone, and looks for this plugin there.
  if (cordova && websocket) Object.assign(cordova, { websocket });
  // A page of another site would otherwise take the place of the app.
  if (browser) Object.assign(globalThis, { open: browser.open });

  return {
    handOver: { cordova, plugins },
    arView: page.UnityAR,
    hasNativeSocket: Boolean(websocket),
    permissions: phonePermissions(cordova?.plugins ?? {}, page.device?.version),
    ...phoneFiles(),
    ...(iosrtc && { refreshVideos: () => iosrtc.refreshVideos?.() }),
    ...(iosrtc &&
      flashlight && {
        switchTorch: (isOn) =>
          answerOf((done, failed) => flashlight[isOn ? 'switchOn' : 'switchOff'](done, failed)),
      }),
    ...(CallNumber && {
      dial: (number) => answerOf((done, failed) => CallNumber.callNumber(done, failed, number, true)),
    }),
    ...(app && { quit: () => app.exitApp() }),
    ...(splashscreen && { hideSplash: () => splashscreen.hide() }),
    ...(appVersion && { appVersion: () => appVersion.getVersionNumber() }),
    ...(chcp && {
      codeUpdate: {
        versions: () => outcomeOf<CodeVersions>((done) => chcp.getVersionInfo(done)),
        fetch: () => outcomeOf((done) => chcp.fetchUpdate(done)),
        install: () => outcomeOf((done) => chcp.installUpdate(done)),
        configure: (configuration) => outcomeOf((done) => chcp.configure(configuration, done)),
        requestStoreUpdate: (text) =>
          answerOf((done, failed) => chcp.requestApplicationUpdate(text, done, failed)),
      },
    }),
    ...(iosrtc && {
      installMedia: () => iosrtc.registerGlobals(),
      restartSound: () => iosrtc.initAudioDevices?.(),
    }),
    ...(PowerOptimization && { isLowPower: () => PowerOptimization.IsLowPowerMode() }),
    ...(WKWebViewInjectCookie && {
      injectCookie: ({ domain, path, name, value }) =>
        answerOf((done, failed) =>
          WKWebViewInjectCookie.injectCookie(domain, path, name, value, done, failed),
        ),
    }),
    ...(PushNotification && {
      push: {
        createChannel: (channel) =>
          answerOf((done, failed) => PushNotification.createChannel(done, failed, channel)),
        register: (options) => PushNotification.init(options),
      },
    }),
    ...(socialsharing && {
      share: (options) => answerOf((done, failed) => socialsharing.shareWithOptions(options, done, failed)),
      shareFile: (address) =>
        answerOf((done, failed) => socialsharing.shareWithOptions({ files: [address] }, done, failed)),
    }),
    ...(insomnia && {
      keepAwake: (isAwake) =>
        answerOf((done, failed) => insomnia[isAwake ? 'keepAwake' : 'allowSleepAgain'](done, failed)),
    }),
    ...(audioroute && {
      audioRoute: {
        outputs: () => answerOf<string[]>((done, failed) => audioroute.currentOutputs(done, failed)),
        choose: (id) => answerOf((done, failed) => audioroute.overrideOutput(id, done, failed)),
      },
    }),
    ...('lock' in screen.orientation && {
      orientation: {
        lock: (orientation) => (screen.orientation as unknown as OrientationLock).lock(orientation),
        unlock: () => screen.orientation.unlock(),
      },
    }),
    ...(QRScanner && {
      scanner: {
        scan: () =>
          new Promise<string>((resolve, reject) => {
            QRScanner.scan((error, text) => (error ? reject(error) : resolve(text)));
            QRScanner.show();
          }),
        stop() {
          QRScanner.cancelScan();
          QRScanner.hide();
          QRScanner.destroy();
        },
      },
    }),
    ...(browser && {
      openOutside: (url, target, features) => void browser.open(url, target, features),
      openBrowser(url, { clearCookies = false, closeCaption } = {}) {
        const options = ['location=no'];
        if (clearCookies) options.push('clearcache=yes', 'clearsessioncache=yes');
        if (closeCaption) options.push(`closebuttoncaption=${closeCaption}`);
        const view = browser.open(url, '_blank', options.join(','));
        return {
          onMessage: (listener) =>
            view.addEventListener('message', (event) => listener('data' in event ? event.data : undefined)),
          onExit: (listener) => view.addEventListener('exit', listener),
          close: () => view.close(),
        };
      },
    }),
  };
}

interface OrientationLock {
  lock(orientation: string): Promise<void>;
}
