import { inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    /** The page of the device's settings that the app opened. */
    settingsPage?: string;
  }
}

/** Everything is granted but what the entry `refusedPermission` of the page's storage names. */
export const permissionPlugins = inShell(() => {
  const answer = (names: string | string[], done: (answer: object) => void) => {
    const refused = localStorage.getItem('refusedPermission');
    setTimeout(done, 0, { hasPermission: ![names].flat().some((name) => name === refused) });
  };
  window.cordova.plugins.permissions = {
    CAMERA: 'android.permission.CAMERA',
    RECORD_AUDIO: 'android.permission.RECORD_AUDIO',
    BLUETOOTH: 'android.permission.BLUETOOTH',
    checkPermission: answer,
    requestPermissions: answer,
  };
  window.cordova.plugins.settings = {
    open(page: string, done: () => void) {
      window.standIns.settingsPage = page;
      setTimeout(done);
    },
  };
});
