export interface BuildProfile {
  name: string;
  scheme: string;
  ios: string;
  android: string;
  androidAPK: string;
  windows: string;
  macos: string;
  /** The hosts of the stores that offer the phone apps. */
  stores: { android: string; ios: string };
  /** Where the supported browsers are to be had. */
  browsers: { chrome: string; edge: string };
  slogan: string;
  claim: boolean;
  banner: {
    enabled: boolean;
    closable: boolean;
    aspect: string;
    title: { text: string; color: string };
    subTitle: { text: string; color: string };
    background: { color: string; image: string };
  };
  splashscreen: {
    enabled: boolean;
    media: { type: string; video: { src: string; muted: boolean; loop: boolean }; image: { src: string } };
    text: { title: { text: string }; subTitle: { text: string } };
    duration: number | '';
    fade: boolean;
    showOn: string[];
  };
  update: { enabled: boolean; path: string };
  features: {
    custom: ({ id: string } & Record<string, unknown>)[];
    disabled: string[];
    dashboard: { disabled: string[] };
    navbar: { additional_top: string[]; bottom: string[] };
    sidenav: {
      moduleList: string[];
      settingModuleList: string[];
      spacerModuleList: string[];
      bottomModuleList: string[];
    };
  };
}

const settings: Record<string, string | undefined> = import.meta.env;

/** What one build differs in from another. Addresses and store ids are given at build time (`VITE_…`). */
export const buildProfile: BuildProfile = {
  name: 'Frostmark RemoteService',
  scheme: 'noxa',
  ios: settings.VITE_IOS_STORE_ID ?? '',
  android: settings.VITE_ANDROID_PACKAGE ?? '',
  androidAPK: settings.VITE_ANDROID_DOWNLOAD ?? '',
  windows: settings.VITE_WINDOWS_DOWNLOAD ?? '',
  macos: settings.VITE_MACOS_DOWNLOAD ?? '',
  stores: {
    android: settings.VITE_ANDROID_STORE ?? 'https://play.google.com',
    ios: settings.VITE_IOS_STORE ?? 'https://apps.apple.com',
  },
  browsers: {
    chrome: settings.VITE_CHROME_DOWNLOAD ?? 'https://www.google.com/chrome/',
    edge: settings.VITE_EDGE_DOWNLOAD ?? 'https://www.microsoft.com/edge',
  },
  slogan: settings.VITE_SLOGAN ?? '',
  claim: false,
  banner: {
    enabled: false,
    closable: false,
    aspect: '',
    title: { text: '', color: '' },
    subTitle: { text: '', color: '' },
    background: { color: '', image: '' },
  },
  splashscreen: {
    enabled: false,
    media: { type: '', video: { src: '', muted: true, loop: false }, image: { src: '' } },
    text: { title: { text: '' }, subTitle: { text: '' } },
    duration: '',
    fade: true,
    showOn: ['android', 'ios'],
  },
  update: { enabled: true, path: '' },
  features: {
    custom: [],
    disabled: ['AR_MODE'],
    dashboard: { disabled: ['CHAT', 'TRAINING', 'CAD_MANAGER', 'INSTRUCTIONS', 'PRODUCTS'] },
    navbar: { additional_top: [], bottom: ['DASHBOARD', 'GET_SERVICE', 'CHAT', 'CONTACTS'] },
    sidenav: {
      moduleList: [],
      settingModuleList: [],
      spacerModuleList: [],
      bottomModuleList: ['COOKIE', 'LEGAL_NOTICE', 'PRIVACY_POLICY', 'TERMS_OF_USE'],
    },
  },
};

export const clientVersion = { version: '4.4.0', release: '1690796513167' };

/** The push project that the phone apps register with. */
export const notificationSenderId = settings.VITE_PUSH_SENDER_ID ?? '';

/** Features that the side menu offers besides its lists. */
export const addedMenuEntries: string[] = [
  'AUDIO_OPTIONS',
  'REMOTE_SETTINGS',
  'PRIVACY_INFORMATION',
  ...(settings.VITE_MENU_ENTRIES?.match(/\w+/g) ?? []),
];

/** Where a telephone reaches the calls, as it is shown: a blank follows the area code. Empty where none does. */
export const dialInNumber = settings.VITE_DIAL_IN_NUMBER ?? '';

/** In the browser the client talks to the server it came from. */
export const defaultServerAddress = settings.VITE_SERVER_ADDRESS ?? location.origin;

/** The folder of the Draco decoder for 3D models, with its last "/"; empty for the one that ships with the build. */
export const dracoDecoderFolder = settings.VITE_DRACO_DECODER ?? '';
