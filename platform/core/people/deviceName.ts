type Names = [pattern: RegExp, name: string][];

/** Browsers claim to be each other: the first match counts. */
const BROWSERS: Names = [
  [/NoxaIOSApp|NoxaAndroidApp/, 'App'],
  [/Edg/, 'Microsoft Edge'],
  [/Firefox|FxiOS/, 'Firefox'],
  [/Chrome|CriOS/, 'Google Chrome'],
  [/Safari/, 'Safari'],
];

const SYSTEMS: Names = [
  [/iPhone|iPad|iPod/, 'iOS'],
  [/Android/, 'Android'],
  [/Windows/, 'Windows'],
  [/Mac OS/, 'macOS'],
  [/CrOS/, 'ChromeOS'],
  [/Linux/, 'Linux'],
];

const nameIn = (names: Names, userAgent: string) =>
  names.find(([pattern]) => pattern.test(userAgent))?.[1] ?? '–';

/** What a person calls the device that a request came from. */
export const deviceName = (userAgent = '') => ({
  browser: nameIn(BROWSERS, userAgent),
  os: nameIn(SYSTEMS, userAgent),
});
