import type { Shell } from '../shell.ts';

/**
 * An iPhone has one sound for all programs. The last one that had it, such as a telephone call, took it from the
 * running call.
 */
export function restartCallSound({
  app,
  callControl,
  host,
}: Pick<Shell, 'app' | 'callControl' | 'host'>): void {
  if (!callControl.getCallID() || !host.restartSound) return;
  host.restartSound();
  app.overrideSink(true);
}
