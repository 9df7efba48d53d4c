import type { BuildProfile } from '../../core/buildProfile.ts';
import type { Platform } from '../../core/platform.ts';

export interface Download {
  /** A text key, or the name itself. */
  name: string;
  uri: string;
  icon: string;
}

export const browserDownloads = ({ chrome, edge }: BuildProfile['browsers']): Download[] =>
  [
    { name: 'Google Chrome', uri: chrome, icon: 'assets/icons/chrome.svg' },
    { name: 'Microsoft Edge', uri: edge, icon: 'assets/icons/edge.svg' },
  ].filter(({ uri }) => uri);

type Stores = Pick<BuildProfile, 'macos' | 'windows' | 'android' | 'androidAPK' | 'ios' | 'stores'>;

/** Where this build's apps are to be had; an app without an address isn't offered. */
export function appDownloads({ macos, windows, android, androidAPK, ios, stores }: Stores) {
  const offer = (name: string, icon: string, uri: string): Download[] =>
    uri ? [{ name: `app.version.${name}`, icon: `social:${icon}`, uri }] : [];
  return {
    desktop: [...offer('macos', 'apple', macos), ...offer('windows', 'windows', windows)],
    android: offer(
      'android',
      'android',
      android && `${stores.android}/store/apps/details?id=${encodeURIComponent(android)}`,
    ),
    androidPackage: offer('android', 'android', androidAPK),
    ios: offer('ios', 'apple', ios && `${stores.ios}/app/${encodeURIComponent(ios)}`),
  };
}

/** The newer version of the app that runs here. */
export function updateFor(stores: Stores, { vuzix, iOSApp, androidApp }: Platform): Download[] {
  const { desktop, android, androidPackage, ios } = appDownloads(stores);
  if (vuzix) return androidPackage;
  if (iOSApp) return ios;
  return androidApp ? android : desktop;
}
