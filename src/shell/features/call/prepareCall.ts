import { preloadPage } from '../../core/pages.ts';
import type { Shell } from '../../core/shell.ts';

/** For a client about to enter a call: begins what would cost two waiting people time later. */
export function prepareCall({ deviceSettings, logger }: Pick<Shell, 'deviceSettings' | 'logger'>): void {
  preloadPage('conference').catch(logger.error);
  // After a pause browsers need up to a second to find the cameras.
  deviceSettings.refresh().catch(logger.error);
}
