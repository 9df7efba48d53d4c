import { inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    browsed: [address: string, target: string][];
  }
}

/** Documented behaviour of the plugin: it knows no options but `name=value`, and fails at a bare word. */
export const inAppBrowser = inShell(() => {
  const { standIns, cordova } = window;
  standIns.browsed = [];
  cordova.InAppBrowser = {
    open(address: string, target: string, options = '') {
      if (!/^([^,=]+=[^,]*(,|$))*$/.test(options)) throw new Error(`Unknown option: ${options}`);
      standIns.browsed.push([address, target]);
      return new EventTarget();
    },
  };
});
