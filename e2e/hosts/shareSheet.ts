import { inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    shared: { url: string }[];
  }
}

export const shareSheet = inShell(() => {
  const { standIns, plugins } = window;
  standIns.shared = [];
  plugins.socialsharing = {
    shareWithOptions(options: { url: string }, done: () => void) {
      standIns.shared.push(options);
      done();
    },
  };
});
