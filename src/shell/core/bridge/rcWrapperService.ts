import type { Platform } from '../services.ts';

type Build = Pick<Platform, 'androidApp' | 'iOSApp' | 'desktopApp'>;

/** The widgets app comes with the phone and desktop apps; a browser gets it from the server. */
export function getIFrameMetadata(build: Build, server: string) {
  const isShipped = build.androidApp || build.iOSApp || build.desktopApp;
  return { name: 'rc-frame', hostname: isShipped ? 'widgets/index.html#' : `${server}/widgets` };
}

/** The server's own styles for the widgets app, the shipped one included. */
export function addServerStyles(frame: Document, server: string) {
  const link = frame.createElement('link');
  link.rel = 'stylesheet';
  link.href = `${server}/assets/css/custom-react.css`;
  frame.head.append(link);
}
