import { darkTheme, lightTheme } from '../../../shared/theme.ts';
import type { Shell } from '../../core/shell.ts';

/** The widgets app comes with the phone and desktop apps; a browser gets it from the server. */
function addressOf(path: string, { platform, storage }: Pick<Shell, 'platform' | 'storage'>): string {
  const isShipped = platform.androidApp || platform.iOSApp || platform.desktopApp;
  return (isShipped ? 'widgets/index.html#' : `${storage.data.credentials.hostname}/widgets`) + path;
}

export function createFrame(path: string, shell: Pick<Shell, 'platform' | 'storage'>): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  return Object.assign(frame, {
    name: 'rc-frame',
    title: shell.storage.app.name,
    src: addressOf(path, shell),
  });
}

/** Gives a loaded frame what it needs of this window. False when an error page, or another site, is in it. */
export function dressFrame(
  frame: HTMLIFrameElement,
  { logger, storage }: Pick<Shell, 'logger' | 'storage'>,
): boolean {
  const { contentDocument, contentWindow } = frame;
  if (!contentDocument || !contentWindow) return false;
  // The server's own styles for the widgets app, the shipped one included.
  const styles = Object.assign(contentDocument.createElement('link'), {
    rel: 'stylesheet',
    href: `${storage.data.credentials.hostname}/assets/css/custom-react.css`,
  });
  contentDocument.head.append(styles);
  Object.assign(contentWindow, { customReactDarkTheme: darkTheme, customReactLightTheme: lightTheme });
  logger.registerFrame(frame);
  return true;
}
