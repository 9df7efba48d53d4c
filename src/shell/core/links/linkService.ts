import { isOpenable, type Link } from '../../../shared/links/links.ts';
import type { Host } from '../host/host.ts';
import type { Platform } from '../platform.ts';
import type { Logger } from '../reports/logger.ts';

/** Lets the links in texts from the server lead out of the client, which stays where it is. */
export interface LinkService {
  /** Opens links inside the selected elements, also in content that is written into them later. */
  start(selector?: string): void;
  open(link: Link): void;
}

interface Needs {
  host: Pick<Host, 'openOutside'>;
  logger: Pick<Logger, 'error'>;
  platform: Pick<Platform, 'androidApp'>;
}

export function createLinkService({ host, logger, platform }: Needs): LinkService {
  function open({ href, rel, target }: Link) {
    if (!isOpenable(href)) return;
    const features = rel.trim().replace(/\s+/g, ',');
    // Stored links ask for a new window, which in an app would be one that knows neither mail nor telephone.
    const place = target && target !== '_blank' ? target : '_system';
    if (host.openOutside) host.openOutside(href, place, platform.androidApp ? '' : features);
    // Without an opener a window's name would mean nothing.
    else window.open(href, '_blank', ['noopener', features].filter(Boolean).join(','));
  }

  function follow(event: Event) {
    const link = event.target instanceof Element && event.target.closest('a');
    // A link inside two selected elements opens once.
    if (!link || !link.href || event.defaultPrevented) return;
    event.preventDefault();
    open(link);
  }

  return {
    open,
    start(selector = 'body') {
      if (!window.open) return logger.error('Link-Service: Device has no window.open()-Support.');
      // The caller's elements must be drawn first.
      setTimeout(() => {
        const areas = document.querySelectorAll(selector);
        if (areas.length === 0) {
          logger.error(`Link-Service: Cannot find any element with provided selector ${selector}.`);
        }
        for (const area of areas) area.addEventListener('click', follow);
      });
    },
  };
}
