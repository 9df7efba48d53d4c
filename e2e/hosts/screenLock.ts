import { inShell } from './standIn.ts';

declare global {
  interface StandIns {
    lockedTo: string | null;
  }
}

/** Web standard: the screen is locked to these names, and to no other. */
export const screenLock = inShell(() => {
  const { standIns } = window;
  standIns.lockedTo = null;
  Object.assign(screen.orientation, {
    async lock(orientation: string) {
      if (!/^(any|(portrait|landscape)(-primary|-secondary)?)$/.test(orientation)) {
        throw new TypeError(`No screen turns to ${orientation}.`);
      }
      standIns.lockedTo = orientation;
    },
    unlock() {
      standIns.lockedTo = null;
    },
  });
});
