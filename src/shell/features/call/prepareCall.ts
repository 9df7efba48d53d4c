import type { Shell } from '../../core/shell.ts';

/** For a client about to enter a call: begins what would cost two waiting people time later. */
export function prepareCall({
  deviceSettings,
  logger,
  pages,
}: Pick<Shell, 'deviceSettings' | 'logger' | 'pages'>): void {
  pages.load('conference').catch(logger.error);
  // After a pause browsers need up to a second to find the cameras.
  deviceSettings.refresh().catch(logger.error);
}
