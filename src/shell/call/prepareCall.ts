import { routes } from '../core/routes.ts';
import type { Shell } from '../core/services.ts';
import { loadPage } from '../frame/pages.ts';

/** For a client about to enter a call: begins what would cost two waiting people time later. */
export function prepareCall({ deviceSettings, logger }: Pick<Shell, 'deviceSettings' | 'logger'>): void {
  const page = routes.find(({ name }) => name === 'conference');
  if (page) loadPage(page).catch(logger.error);
  // After a pause browsers need up to a second to find the cameras.
  deviceSettings.refresh().catch(logger.error);
}
