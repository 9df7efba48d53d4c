import { inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    dialled: string[];
  }
}

/** Documented behaviour of the plugin: it dials digits only. */
export const telephone = inShell(() => {
  const { standIns, plugins } = window;
  standIns.dialled = [];
  plugins.CallNumber = {
    callNumber(done: () => void, failed: (reason: string) => void, number: string) {
      if (!/^\+?\d+$/.test(number)) return failed('CouldNotCallPhoneNumber');
      standIns.dialled.push(number);
      done();
    },
  };
});
