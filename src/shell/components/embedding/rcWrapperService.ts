import { darkTheme, lightTheme } from '../../../shared/theme.ts';
import type { Shell } from '../../core/shell.ts';

/** Makes the frames that the widgets app runs in. */
export interface RcWrapperService {
  /** A frame that loads the route once it stands in the page. */
  getIFrameElement(route: string): HTMLIFrameElement;
  /** `hostname` is the address that a route is appended to. */
  getIFrameMetadata(): { name: string; hostname: string };
  getCustomReactDarkTheme(): typeof darkTheme;
  getCustomReactLightTheme(): typeof lightTheme;
  /** Gives a loaded frame what it needs of this window. False when an error page, or another site, is in it. */
  dress(frame: HTMLIFrameElement): boolean;
}

type Needs = Pick<Shell, 'logger' | 'platform' | 'sound' | 'storage'>;

export function createRcWrapperService({ logger, platform, sound, storage }: Needs): RcWrapperService {
  const server = storage.data.credentials.hostname;
  // The widgets app comes with the phone and desktop apps; a browser gets it from the server.
  const isShipped = platform.androidApp || platform.iOSApp || platform.desktopApp;
  let loaded = 0;

  const service: RcWrapperService = {
    getIFrameElement(route) {
      const { name, hostname } = service.getIFrameMetadata();
      const frame = document.createElement('iframe');
      const madeAt = Date.now();
      frame.addEventListener('load', () => {
        const seconds = (Date.now() - madeAt) / 1000;
        logger.dev(`rc-wrapper-service loaded a new iFrame [${++loaded}] in ${seconds} seconds`);
      });
      return Object.assign(frame, { name, title: storage.app.name, src: hostname + route });
    },
    getIFrameMetadata: () => ({
      name: 'rc-frame',
      hostname: isShipped ? 'widgets/index.html#' : `${server}/widgets`,
    }),
    getCustomReactDarkTheme: () => darkTheme,
    getCustomReactLightTheme: () => lightTheme,
    dress(frame) {
      const { contentDocument, contentWindow } = frame;
      if (!contentDocument || !contentWindow) return false;
      // The server's own styles for the widgets app, the shipped one included.
      const styles = Object.assign(contentDocument.createElement('link'), {
        rel: 'stylesheet',
        href: `${server}/assets/css/custom-react.css`,
      });
      contentDocument.head.append(styles);
      // Before the app in the frame knows the theme, it would flash up in the light one.
      const isDark = storage.data.theme === 'dark' || document.body.classList.contains('dark-mode');
      contentDocument.body.classList.toggle('dark-mode', isDark);
      Object.assign(contentWindow, {
        customReactDarkTheme: service.getCustomReactDarkTheme(),
        customReactLightTheme: service.getCustomReactLightTheme(),
      });
      logger.registerFrame(frame);
      sound.follow(contentWindow);
      return true;
    },
  };
  return service;
}
