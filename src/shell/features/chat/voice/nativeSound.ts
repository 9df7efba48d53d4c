import { restartCallSound } from '../../../core/devices/restartCallSound.ts';
import type { Host } from '../../../core/host/host.ts';
import type { Shell } from '../../../core/shell.ts';

const PAUSED = 3;

type Open = NonNullable<Host['openSound']>;

/**
 * Opens the iOS app's recorder or player. The phone has one sound for all: whatever ends here takes the call's along,
 * which has to be started again.
 */
export function openNativeSound(
  shell: Pick<Shell, 'app' | 'callControl' | 'host'>,
  openSound: Open,
  path: string,
  listeners: Parameters<Open>[1],
): ReturnType<Open> {
  const sound = openSound(path, {
    ...listeners,
    onStatus(status) {
      listeners.onStatus(status);
      if (status >= PAUSED) restartCallSound(shell);
    },
  });
  const release = sound.release.bind(sound);
  return Object.assign(sound, {
    release() {
      release();
      restartCallSound(shell);
    },
  });
}
