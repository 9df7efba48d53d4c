import { inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    browsed: [address: string, target: string][];
  }
}

export const inAppBrowser = inShell(() => {
  const { standIns, cordova } = window;
  standIns.browsed = [];
  cordova.InAppBrowser = {
    open(address: string, target: string) {
      standIns.browsed.push([address, target]);
      return new EventTarget();
    },
  };
});
