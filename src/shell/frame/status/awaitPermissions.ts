import { pause } from '../../../shared/pause.ts';
import type { Shell } from '../../core/shell.ts';

const PAUSE = 500;
const RELOAD_DELAY = 1000;

/** Asks until the person has granted everything in the device's settings; then the client starts anew. */
export async function awaitPermissions(
  { app, host: { permissions }, logger }: Pick<Shell, 'app' | 'host' | 'logger'>,
  signal: AbortSignal,
): Promise<void> {
  if (!permissions) return;
  while (!(await permissions.areGranted())) {
    logger.warn('PERMISSIONSNOTGRANTED: Waiting for permissions to be granted');
    await pause(PAUSE);
    if (signal.aborted) return;
  }
  app.trigger('permissionsGranted');
  await pause(RELOAD_DELAY);
  app.reload();
}
