import { inEveryFrame, inShell, type StandIn } from './standIn.ts';

const pluginRoots = inShell(() => {
  const tell = (event: string) => void document.dispatchEvent(new Event(event));
  Object.assign(window, {
    cordova: { plugins: {}, getAppVersion: { getVersionNumber: async () => '4.4.0' } },
    plugins: {},
    device: { platform: 'Android', manufacturer: 'Stand-in', model: 'Phone', version: '13' },
    standIns: { tell },
  });
  addEventListener('load', () => tell('deviceready'));
});

const noScreenCapture = inEveryFrame(() => {
  if ('MediaDevices' in window) Reflect.deleteProperty(MediaDevices.prototype, 'getDisplayMedia');
});

export const phoneApp: StandIn = (context) => pluginRoots(context).then(() => noScreenCapture(context));

export const iPhone = inEveryFrame(() => {
  Object.defineProperty(navigator, 'platform', { value: 'iPhone' });
  if (window !== top) return;
  Object.assign(window, {
    device: { platform: 'iOS', manufacturer: 'Stand-in', model: 'iPhone14,2', version: '16.5.1' },
  });
});
