import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { Host } from '../host/host.ts';
import type { Platform } from '../platform.ts';
import type { Storage } from '../storage/storage.ts';

interface Needs {
  host: Pick<Host, 'openBrowser' | 'messages'>;
  platform: Pick<Platform, 'desktopApp' | 'isPhoneApp'>;
  storage: { data: Pick<Storage['data'], 'credentials' | 'signOnBegun'> };
}

export interface SingleSignOn {
  /** Resolves with the token in the phone apps; elsewhere the page leaves and the next start receives it. */
  signIn(path: string, options: { clearCookies: boolean; closeCaption: string }): Promise<string>;
  signOut(target: string): void;
}

/** How long an identity provider's sign-out page gets. */
export const SIGN_OUT_TIME = 1000;

export function createSingleSignOn({ host, platform, storage }: Needs): SingleSignOn {
  const onServer = (target: string) => new URL(target, storage.data.credentials.hostname);

  return {
    signIn(path, options) {
      const url = onServer(path);
      if (platform.isPhoneApp) return tokenFromBrowser(host, url, options);
      if (platform.desktopApp) host.messages?.send('mainwindow:sourcechanged', { target: url.href });
      else {
        storage.data.signOnBegun = Date.now();
        submitForm(path);
      }
      return new Promise(() => {});
    },
    signOut(target) {
      const url = onServer(target);
      if (platform.desktopApp || !/^https?:$/.test(url.protocol)) return;
      const close = platform.isPhoneApp ? openBrowser(host, url) : openFrame(target);
      setTimeout(close, SIGN_OUT_TIME);
    },
  };
}

/** How long people take at their identity provider. */
const LONGEST_SIGN_ON = 10 * 60_000;

/** Whether a token in the page's address ends a sign-on that began here. Anybody can write one into a link. */
export function isSignOnAwaited({
  platform,
  storage: { data },
}: Pick<Needs, 'platform' | 'storage'>): boolean {
  // Without `abs`, a clock that was put back would let it count for too long.
  const age = Math.abs(Date.now() - (data.signOnBegun ?? 0));
  // Each sign-on that was begun admits one token.
  data.signOnBegun = undefined;
  return (
    // In the apps no link can choose the page's address: the host does.
    platform.isPhoneApp ||
    platform.desktopApp ||
    age < LONGEST_SIGN_ON ||
    // The server's own sign-in page, which somebody has opened without the client.
    document.referrer.startsWith(`${location.origin}/auth/`)
  );
}

function tokenFromBrowser(
  host: Pick<Host, 'openBrowser'>,
  url: URL,
  options: { clearCookies: boolean; closeCaption: string },
): Promise<string> {
  return new Promise((resolve, reject) => {
    const browser = host.openBrowser?.(url.href, options);
    if (!browser) return reject(new Error('This app cannot open the sign-in page.'));
    browser.onMessage((data, origin) => {
      const token = fieldsOf(data).accessToken;
      if (typeof token !== 'string' || !token || (origin && origin !== url.origin)) return;
      resolve(token);
      browser.close();
    });
    browser.onExit(() => reject(new Error('Stopped')));
  });
}

function openBrowser(host: Pick<Host, 'openBrowser'>, url: URL) {
  const browser = host.openBrowser?.(url.href);
  return () => browser?.close();
}

function openFrame(address: string) {
  const frame = document.createElement('iframe');
  frame.src = address;
  frame.tabIndex = -1;
  frame.ariaHidden = 'true';
  frame.style.cssText = 'position: absolute; top: 0; left: 0; width: 1px; height: 1px; visibility: hidden';
  document.body.append(frame);
  return () => frame.remove();
}

function submitForm(action: string) {
  const form = document.createElement('form');
  form.method = 'post';
  form.action = action;
  document.body.append(form);
  form.submit();
}
