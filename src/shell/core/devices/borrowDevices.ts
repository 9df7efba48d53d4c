import type { RcMessenger } from '../bridge/rcMessenger.ts';
import type { Platform } from '../platform.ts';

/** Android opens a device only once, so the conference screen closes its own until the next settings reach it. */
export function borrowDevices({
  platform,
  rcMessenger,
}: {
  platform: Pick<Platform, 'android'>;
  rcMessenger: Pick<RcMessenger, 'send'>;
}): void {
  if (!platform.android) return;
  for (const type of ['video', 'audio'] as const)
    rcMessenger.send('conference:end-stream', { type, source: 'local' });
}
