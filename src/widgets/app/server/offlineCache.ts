import type { Logger } from '../logger.ts';
import type { PlatformService } from '../platform.ts';

/** The server allows the worker to serve more than its own folder by the header `Service-Worker-Allowed`. */
const WORKER = '/static/pwa/service-worker.js';
const SCOPE = '/widgets/';

/** Keeps the app's files at hand for the time when the server is away. The phone apps have them anyway. */
export function startOfflineCache(
  platform: Pick<PlatformService, 'isAndroid' | 'isIOSApp'>,
  logger: Pick<Logger, 'error' | 'info'>,
): void {
  if (!('serviceWorker' in navigator) || platform.isIOSApp() || platform.isAndroid()) return;
  // Until then it would slow down the page's own load.
  addEventListener('load', () => {
    navigator.serviceWorker.register(WORKER, { scope: SCOPE }).then(
      ({ scope }) => logger.info('Service Worker Registered', scope),
      (error: unknown) => logger.error('Service Worker could not be registered', error),
    );
  });
}
