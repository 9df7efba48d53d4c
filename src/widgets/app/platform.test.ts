// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';

import { createPlatformService } from './platform.ts';

/**
 * The iPad and the Mac share this agent; only the touch points, 5 against 0, tell them apart.
 */
const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605 Version/17 Safari/605';
const CHROME = 'AppleWebKit/537 (KHTML, like Gecko) Chrome/126.0 Safari/537';

/**
 * Builds a window with just what the service reads on creation. The parent must exist, because a
 * host object that the frame lacks is looked up there; whatever else is passed, such as UnityAR,
 * lands on the frame itself.
 */
function on(userAgent: string, { platform = '', maxTouchPoints = 0, ...host }: Record<string, any> = {}) {
  const navigator = { userAgent, platform, maxTouchPoints };
  const frame = { navigator, document: {}, parent: {}, ...host };
  return createPlatformService(frame as unknown as Window);
}

describe('the device', () => {
  it.each([
    ['a desktop browser', `Windows ${CHROME}`, {}, '', 'Chrome'],
    ['Edge', `Windows ${CHROME} Edg/126`, {}, '', 'Edge'],
    ['an Android browser', `Android 14 ${CHROME} Mobile`, {}, 'android-', 'Android'],
    ['an iPhone', 'iPhone Mobile Safari', { platform: 'iPhone' }, 'iOS-', 'iOS'],
    ['an iPad that says it is a Mac', MAC, { maxTouchPoints: 5 }, 'iOS-', 'iOS'],
    ['a Mac', MAC, {}, '', 'Unknown Device'],
    ['the desktop host', `Windows ${CHROME} Electron/30`, {}, 'electron', 'Electron'],
    ['Vuzix glasses', `Android 11 M400 ${CHROME}`, {}, 'vuzix-', 'Android'],
    ['HMT-1 glasses', `Android 10 T1200 ${CHROME}`, {}, 'hmt1-', 'Android'],
  ])('is recognised: %s', (_name, userAgent, host, prefix, device) => {
    // The two answers may differ for one device: the glasses get a prefix of their own but are
    // named 'Android'.
    const platform = on(userAgent, host);
    expect([platform.device, platform.getDevice()]).toEqual([prefix, device]);
  });

  it('runs the native AR view from certain models on', () => {
    // The agent says iPhone in all four cases, so only model and version vary: 10 is at least 8
    // and 12 at least 11, but iOS 10 is too old, and iPad 8 is below 11.
    const runs = (model: string, version: string) =>
      on('iPhone', { UnityAR: {}, device: { model, version } }).hasNativeARSupport();
    expect(runs('iPhone10,3', '12.1')).toBe(true);
    expect(runs('iPhone10,3', '10.3')).toBe(false);
    expect(runs('iPad8,1', '14')).toBe(false);
    expect(runs('iPad11,1', '14')).toBe(true);
  });
});
