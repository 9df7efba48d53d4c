import { detectGlasses, type GlassesDevice } from '../../shared/glasses.ts';

/** Where the client runs; computed once from the user agent. */
export interface Platform {
  iOS: boolean;
  android: boolean;
  isPhoneApp: boolean;
  iOSApp: boolean;
  androidApp: boolean;
  desktopApp: boolean;
  /** Any smart glasses. */
  vuzix: boolean;
  hmt1: boolean;
  chrome: boolean;
  chromeMobile: boolean;
  safari: boolean;
  safariMobile: boolean;
  iPadSafari: boolean;
  webViewVersion: number;
  iOSVersion: number;
  getPlatform(): 'ios' | 'android' | 'desktop' | 'smartglasses' | 'web';
}

interface Surroundings {
  userAgent: string;
  /** The browser's `navigator.platform`. */
  system: string;
  touchPoints: number;
  isDesktopHost: boolean;
  /** Known in the phone apps only. */
  device?: GlassesDevice;
}

export function detectPlatform(surroundings: Surroundings): Platform {
  const { userAgent, system, touchPoints, isDesktopHost, device } = surroundings;
  const number = (pattern: RegExp) => {
    const found = pattern.exec(userAgent);
    return found ? Number(found.slice(1).join('')) : -1;
  };

  const isAppleDevice = /iPad|iPhone|iPod/.test(system);
  // An iPad may present itself as a Mac; no Mac has a touch screen.
  const iPadSafari = userAgent.includes('Macintosh') && touchPoints > 1;
  const iOSByName = isAppleDevice || /iPad|iPhone|iPod/.test(userAgent);
  const iOS = iOSByName || iPadSafari;
  const android = userAgent.includes('Android');
  const androidApp = /NoxaAndroidApp|Crosswalk|Android.*Version/.test(userAgent);
  const { hmt1, vuzix } = detectGlasses(userAgent, device);
  const chrome = userAgent.includes('Chrome');
  const mobile = userAgent.includes('Mobile');
  const safari = userAgent.includes('Safari') && /Macintosh|iPad|iPhone|iPod/.test(userAgent);

  return {
    iOS,
    android,
    isPhoneApp: /NoxaIOSApp|NoxaAndroidApp/.test(userAgent),
    iOSApp: iOSByName && userAgent.includes('NoxaIOSApp'),
    androidApp,
    desktopApp: isDesktopHost,
    vuzix,
    hmt1,
    chrome,
    chromeMobile: (android && chrome && mobile && !androidApp) || userAgent.includes('CriOS'),
    safari,
    safariMobile: (iOSByName && safari && mobile && isAppleDevice) || iPadSafari,
    iPadSafari,
    webViewVersion: number(/Chrome\/(\d+)/),
    iOSVersion: userAgent.includes('NoxaIOSApp') ? number(/OS (\d+)_(\d+)/) : -1,
    getPlatform() {
      if (iOS) return 'ios';
      if (androidApp && !vuzix) return 'android';
      if (isDesktopHost) return 'desktop';
      return vuzix ? 'smartglasses' : 'web';
    },
  };
}
