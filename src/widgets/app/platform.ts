/*
 * Works out what device and host the app runs in, and answers questions about what is possible
 * there. createPlatformService reads the host's device record, readAgent turns it and the
 * navigator into flags, and devicePrefix and deviceName each pick a name from these flags. Flags
 * and device record are fixed at creation, so a record that the host adds later goes unseen.
 * Plugins and other host objects are looked up at each call, on the frame's window first and then
 * on its parent.
 */
import { detectGlasses, type GlassesDevice } from '../../shared/glasses.ts';
import { logLevels, type LogLevel } from './logger.ts';

/** What the phone host tells about its device. */
interface DeviceInformation extends GlassesDevice {
  /**
   * Only its first number counts for the AR check, and a missing version counts as 0 there.
   */
  version?: string;
}

interface Agent {
  userAgent: string;
  platform: string;
  maxTouchPoints: number;
}

/** The phone host's share sheet. */
interface SocialSharing {
  shareWithOptions(
    content: { message: string; subject: string; url: string; chooserTitle: string },
    onDone: (result: unknown) => void,
    onError: (error: unknown) => void,
  ): void;
}

/** The iOS app's camera light. */
interface Flashlight {
  available(onAnswer: (isAvailable: boolean) => void): void;
  switchOn(onDone: () => void, onError: (error: unknown) => void): void;
  switchOff(onDone: () => void, onError: (error: unknown) => void): void;
}

/** Objects of the native hosts, put on the frame's window by the hand-over or found on the shell's. */
interface HostWindow extends Window {
  device?: DeviceInformation;
  cordova?: { InAppBrowser?: { open(address: string, name: string, options: string): unknown } };
  plugins?: { socialsharing?: SocialSharing; flashlight?: Flashlight };
  nodeRequire?: (module: string) => { desktopCapturer?: unknown } | undefined;
  QRScanner?: unknown;
  UnityAR?: unknown;
}

/** The build's settings. */
const configuration: { general: { debug: boolean; logToAPI: boolean; logLevel: LogLevel } } = {
  general: { debug: import.meta.env.VITE_DEBUG === 'true', logToAPI: true, logLevel: logLevels.ERROR },
};

/** What user agent and device say about where the app runs. */
function readAgent(agent: Agent, device: DeviceInformation) {
  const { userAgent, platform } = agent;
  const apple = /iPad|iPhone|iPod/;
  // An iPad presents itself as a Mac, but a Mac has no touch points.
  const touchMac = /macintosh/i.test(userAgent) && agent.maxTouchPoints > 1;

  const iOSAgent = apple.test(userAgent);
  const iOSPlatform = apple.test(platform) || touchMac;
  // Both are needed: an Apple platform and the app's own mark in the user agent.
  const iOSApp = apple.test(platform) && userAgent.includes('NoxaIOSApp');
  const androidAgent = userAgent.includes('Android');
  // The order matters: "Version" counts only after "Android", so Safari's "Version/17" on a Mac
  // doesn't match.
  const androidApp = /Crosswalk|Android.*Version/.test(userAgent);
  const desktopHost = /electron/i.test(userAgent);
  // Edge's agent names Chrome as well, so both flags are true there and the rules below must rank
  // them.
  const edge = userAgent.includes('Edg');
  const chrome = userAgent.includes('Chrome');
  const mobile = userAgent.includes('Mobile');
  // Chrome's agent also contains "Safari", hence the demand for an Apple device name.
  const safari = /Macintosh|iPad|iPhone|iPod/.test(userAgent) && userAgent.includes('Safari');
  const iOSWebBrowser = (apple.test(platform) && safari && mobile) || touchMac;
  // Chrome on iOS calls itself "CriOS". That alone is enough here, without the Android conditions.
  const androidWebBrowser = (androidAgent && chrome && mobile && !androidApp) || userAgent.includes('CriOS');

  return {
    iOS: iOSPlatform || iOSAgent,
    iOSApp,
    android: androidAgent || androidApp,
    androidAgent,
    androidApp,
    ...detectGlasses(userAgent, device),
    desktopHost,
    edge,
    chrome,
    webBrowser: iOSWebBrowser || androidWebBrowser,
  };
}

type Facts = ReturnType<typeof readAgent>;

/** The last rule that holds names the device: Edge beats the desktop host, which beats the glasses, and so on. */
function devicePrefix(facts: Facts): string {
  // For "Android 11 M400" both 'android-' and 'vuzix-' hold, and the later one wins. The empty
  // prefix of Edge has to be a rule too: without it, Edge on Android would get 'android-'.
  const rules: [boolean, string][] = [
    [facts.iOS, 'iOS-'],
    [facts.androidApp, 'androidApp-'],
    [facts.androidAgent, 'android-'],
    [facts.vuzix, 'vuzix-'],
    [facts.hmt1, 'hmt1-'],
    [facts.desktopHost, 'electron'],
    [facts.edge, ''],
  ];
  return rules.findLast(([holds]) => holds)?.[1] ?? '';
}

function deviceName(facts: Facts): string {
  // Here the first rule that holds wins, the reverse of devicePrefix. Edge must stand before
  // Chrome, since its agent fits both. Safari on a Mac fits none and ends as 'Unknown Device'.
  const rules: [boolean, string][] = [
    [facts.iOS, 'iOS'],
    [facts.android, 'Android'],
    [facts.vuzix, 'Vuzix'],
    [facts.desktopHost, 'Electron'],
    [facts.edge, 'Edge'],
    [facts.chrome, 'Chrome'],
  ];
  return rules.find(([holds]) => holds)?.[1] ?? 'Unknown Device';
}

/** From these models on (first number of the hardware name) the native AR view runs. */
const AR_MODELS: [RegExp, number][] = [
  [/iphone,?(\d+)/, 8],
  [/ipad,?(\d+)/, 11],
];

/**
 * The first model pattern that fits decides alone. 'iPhone10,3' with '12.1' gives 10 >= 8 and 12
 * >= 11, so true; with '10.3' it is false. A model that is neither iPhone nor iPad, or an empty
 * one, is false.
 */
function runsNativeAR({ model = '', version = '' }: DeviceInformation): boolean {
  const [, iOSVersion = 0] = /(\d+)/.exec(version) ?? [];
  for (const [name, least] of AR_MODELS) {
    const [, number] = name.exec(model.toLowerCase()) ?? [];
    if (number) return Number(number) >= least && Number(iOSVersion) >= 11;
  }
  return false;
}

/** Tells screens and services where they run and what is possible there. */
export function createPlatformService(frame: Window = window) {
  const own = frame as HostWindow;
  const { navigator, document } = frame;
  // The frame's own object wins; the parent's is used only when the own one is null or undefined.
  const fromHost = <Name extends keyof HostWindow>(name: Name): HostWindow[Name] | undefined =>
    own[name] ?? (frame.parent as HostWindow)[name];

  const device = fromHost('device') ?? {};
  const facts = readAgent(navigator, device);
  const mobile = facts.iOS || facts.android;
  const smartGlasses = facts.vuzix;
  // Asked at each call. mediaDevices can be missing, as in pages without a secure context, and
  // then the answer is false.
  const capturesScreen = () => Boolean(navigator.mediaDevices?.getDisplayMedia);
  const getSocialSharing = () => fromHost('plugins')?.socialsharing;
  const hasSocialSharingPlugin = () => Boolean(getSocialSharing());
  const isIOS = () => facts.iOS || (navigator.userAgent.includes('Mac') && 'ontouchend' in document);

  // setUrl changes this one object in place, so whoever holds `host` sees the new address.
  const host = { url: '' };
  return {
    host,
    configuration,
    device: devicePrefix(facts),
    setUrl(url: string) {
      host.url = url;
    },
    getPath: () => frame.location.pathname,
    isHmt1: () => facts.hmt1,
    isVuzix: () => facts.vuzix,
    isSmartGlasses: () => smartGlasses,
    isIOS,
    isIOSApp: () => facts.iOSApp,
    isAndroid: () => facts.android,
    isAndroidApp: () => facts.androidApp,
    isMobile: () => mobile,
    isMobileWebBrowser: () => facts.webBrowser,
    isDesktopHost: () => facts.desktopHost,
    // Looks at the frame's own window only, while getInAppBrowser also finds a cordova on the
    // parent.
    hasPhoneHost: () => Boolean(own.cordova),
    getSocialSharing,
    hasSocialSharingPlugin,
    getFlashlight: () => fromHost('plugins')?.flashlight,
    canShare: () => hasSocialSharingPlugin() || 'share' in navigator,
    canScan: () => mobile && Boolean(fromHost('QRScanner')),
    isNotchPhone() {
      const root = frame.getComputedStyle(document.documentElement);
      // An undefined property reads as an empty string, which parses to NaN and so counts as no
      // inset; "44px" parses to 44.
      return ['top', 'left', 'right', 'bottom'].some(
        (side) => Number.parseFloat(root.getPropertyValue(`--safe-area-inset-${side}`)) > 0,
      );
    },
    getOrientation: (): string | undefined => frame.screen.orientation?.type,
    getDevice: () => deviceName(facts),
    isSpeechRecognitionSupported: () => !smartGlasses && !mobile,
    hasNativeARSupport: () => Boolean(fromHost('UnityAR')) && isIOS() && runsNativeAR(device),
    getOSVersion: () => device.version,
    // 'iPhone10,3' becomes 'iphone10'. With `||` an empty model gets the fallback text as well.
    getIphoneHardwareVersion: () => device.model?.toLowerCase().split(',')[0] || 'No version available.',
    canRecordVideoOrScreen: () =>
      Boolean(facts.desktopHost && own.nodeRequire?.('electron')?.desktopCapturer) || capturesScreen(),
    // The desktop host shares through getUserMedia, so getDisplayMedia isn't asked for there.
    canShareScreen: () =>
      facts.desktopHost ? Boolean(navigator.mediaDevices?.getUserMedia) : capturesScreen(),
    /** The phone host's own browser window, where there is one. */
    getInAppBrowser: () => fromHost('cordova')?.InAppBrowser,
  };
}

export type PlatformService = ReturnType<typeof createPlatformService>;
