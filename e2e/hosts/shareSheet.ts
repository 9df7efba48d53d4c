import { inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    shared: { url: string; files?: string[] }[];
    isShareSheetBroken?: boolean;
  }
}

/** Documented behaviour of the plugin: one of its two functions hears how it ended. */
export const shareSheet = inShell(() => {
  const { standIns, plugins } = window;
  standIns.shared = [];
  plugins.socialsharing = {
    shareWithOptions(options: { url: string }, done: () => void, failed: (reason: string) => void) {
      if (standIns.isShareSheetBroken) return failed('No app can take it.');
      standIns.shared.push(options);
      done();
    },
  };
});
