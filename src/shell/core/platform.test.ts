import { expect, it } from 'vitest';

import { detectPlatform } from './platform.ts';
import { browserName } from './reports/browserName.ts';

const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko)';
const PHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 15_4 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148';
const ANDROID = 'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 (KHTML, like Gecko)';

it.each([
  ['Chrome on a Mac', `${MAC} Chrome/156.0.0.0 Safari/537.36`, 'MacIntel', 0, 'web', ['chrome', 'safari']],
  [
    'an iPad that calls itself a Mac',
    `${MAC} Version/17.4 Safari/605.1.15`,
    'MacIntel',
    5,
    'ios',
    ['iOS', 'iPadSafari', 'safari', 'safariMobile'],
  ],
  ['the iPhone app', `${PHONE} NoxaIOSApp`, 'iPhone', 5, 'ios', ['iOS', 'iOSApp', 'isPhoneApp']],
  [
    'Chrome on Android',
    `${ANDROID} Chrome/156.0.0.0 Mobile Safari/537.36`,
    'Linux armv81',
    5,
    'web',
    ['android', 'chrome', 'chromeMobile'],
  ],
  [
    'the Android app',
    `${ANDROID} Version/4.0 Chrome/156.0.0.0 Mobile Safari/537.36 NoxaAndroidApp`,
    'Linux armv81',
    5,
    'android',
    ['android', 'androidApp', 'chrome', 'isPhoneApp'],
  ],
  [
    'glasses that hear commands',
    'Mozilla/5.0 (Linux; Android 8.1; T1200G) Version/4.0 Chrome/90.0.0.0',
    'Linux',
    0,
    'smartglasses',
    ['android', 'androidApp', 'chrome', 'hmt1', 'vuzix'],
  ],
])('%s', (_, userAgent, system, touchPoints, kind, flags) => {
  const platform = detectPlatform({ userAgent, system, touchPoints, isDesktopHost: false });
  expect(platform.getPlatform()).toBe(kind);
  const set = Object.entries(platform).flatMap(([name, value]) => (value === true ? [name] : []));
  expect(set.toSorted()).toEqual(flags);
});

it('reads the versions of the engine and of the iPhone app', () => {
  const at = (userAgent: string) =>
    detectPlatform({ userAgent, system: '', touchPoints: 0, isDesktopHost: false });
  expect(at(`${PHONE} NoxaIOSApp`).iOSVersion).toBe(154);
  expect(at(PHONE).iOSVersion).toBe(-1);
  expect(at(`${MAC} Chrome/156.0.0.0`).webViewVersion).toBe(156);
});

it.each([
  [`${MAC} Chrome/156.0.0.0 Safari/537.36`, 'chrome'],
  [`${MAC} Chrome/156.0.0.0 Safari/537.36 Edg/156.0.0.0`, 'ms-edge'],
  [`${MAC} HeadlessChrome/156.0.0.0 Safari/537.36`, 'headless-chrome'],
  [`${MAC} Version/17.4 Safari/605.1.15`, 'safari'],
  [`${PHONE} Version/17.4 Safari/604.1`, 'safari-mobile'],
  [`${ANDROID} Chrome/156.0.0.0 Mobile Safari/537.36`, 'chrome-mobile'],
  ['Mozilla/5.0 (X11; Linux x86_64; rv:140.0) Gecko/20100101 Firefox/140.0', 'firefox'],
])('%s is %s', (userAgent, name) => {
  expect(browserName(userAgent)).toBe(name);
});
