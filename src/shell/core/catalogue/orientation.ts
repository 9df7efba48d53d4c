import type { App } from '../app.ts';
import type { Host } from '../host/host.ts';
import type { Platform } from '../platform.ts';
import type { Logger } from '../reports/logger.ts';

interface Needs {
  host: Pick<Host, 'orientation'>;
  platform: Pick<Platform, 'iOSApp' | 'iOSVersion'>;
  app: Pick<App, 'onEvent'>;
  logger: Pick<Logger, 'dev'>;
  /** Feature ids that are shown upright. */
  portrait: string[];
}

/** Keeps the phone upright exactly while one of the `portrait` features shows. */
export function createOrientationLock({ host, platform, app, logger, portrait }: Needs) {
  let isLocked = false;

  const lock = async (orientation: string) => {
    try {
      await host.orientation?.lock(orientation);
    } catch (error) {
      logger.dev(error);
    }
  };

  // Before iOS 16 the web view forgets the lock, or its own size, whenever the device is turned.
  const { iOSApp, iOSVersion } = platform;
  if (iOSApp && iOSVersion > -1 && iOSVersion < 160) {
    app.onEvent('orientation', async () => {
      await lock(isLocked ? 'portrait' : screen.orientation.type);
      if (!isLocked) host.orientation?.unlock();
    });
  }

  return function follow(featureId: string): void {
    const wasLocked = isLocked;
    isLocked = portrait.includes(featureId);
    if (isLocked && !wasLocked) void lock('portrait');
    if (wasLocked && !isLocked) host.orientation?.unlock();
  };
}
