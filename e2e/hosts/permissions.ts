import { inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    /** The page of the device's settings that the app opened. */
    settingsPage?: string;
  }
}

/**
 * Everything is granted but what the entry `refusedPermission` of the page's storage names, and the old ones for
 * files: documented behaviour of Android from 13 on, which refuses these to every app, without a question.
 */
export const permissionPlugins = inShell(() => {
  const names = [
    'ACCESS_NETWORK_STATE',
    'ACCESS_WIFI_STATE',
    'BLUETOOTH',
    'CAMERA',
    'INTERNET',
    'MODIFY_AUDIO_SETTINGS',
    'READ_EXTERNAL_STORAGE',
    'RECORD_AUDIO',
    'WAKE_LOCK',
    'WRITE_EXTERNAL_STORAGE',
  ];
  const answer = (wanted: string | string[], done: (answer: object) => void) => {
    const refused = localStorage.getItem('refusedPermission');
    const isRefused = (name: string) => name === refused || name.endsWith('_EXTERNAL_STORAGE');
    setTimeout(done, 0, { hasPermission: ![wanted].flat().some(isRefused) });
  };
  window.cordova.plugins.permissions = {
    ...Object.fromEntries(names.map((name) => [name, `android.permission.${name}`])),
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
