import type { BuildProfile } from '../../core/services.ts';

export interface Download {
  /** A text key, or the name itself. */
  name: string;
  uri: string;
}

export const browsers: Download[] = [
  { name: 'Google Chrome', uri: 'https://www.google.com/chrome/' },
  { name: 'Microsoft Edge', uri: 'https://www.microsoft.com/edge' },
];

type Stores = Pick<BuildProfile, 'macos' | 'windows' | 'android' | 'ios'>;

/** Where this build's apps are to be had; an app without an address isn't offered. */
export function appDownloads({ macos, windows, android, ios }: Stores): {
  desktop: Download[];
  mobile: Download[];
} {
  return {
    desktop: [
      { name: 'app.version.macos', uri: macos },
      { name: 'app.version.windows', uri: windows },
    ].filter(({ uri }) => uri),
    mobile: [
      {
        name: 'app.version.android',
        uri: android && `https://play.google.com/store/apps/details?id=${encodeURIComponent(android)}`,
      },
      { name: 'app.version.ios', uri: ios && `https://apps.apple.com/app/${encodeURIComponent(ios)}` },
    ].filter(({ uri }) => uri),
  };
}
