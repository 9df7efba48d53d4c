// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { fakePlatform } from '../fakes.ts';
import type { InAppBrowser } from '../host/host.ts';
import { createSingleSignOn, isSignOnAwaited } from './singleSignOn.ts';

/**
 * Starts a sign-in as a phone app whose browser only keeps its listeners. `signIn` registers them
 * before it returns, so `tell` and `exit` are set by the time they are handed out.
 */
function openSignIn() {
  let tell!: Parameters<InAppBrowser['onMessage']>[0];
  let exit!: () => void;
  const opened: string[] = [];
  const singleSignOn = createSingleSignOn({
    host: {
      openBrowser(url) {
        opened.push(url);
        // Closing reports an exit too, which rejects. That is harmless only because the token is
        // resolved before the browser is closed.
        return {
          onMessage: (listener) => (tell = listener),
          onExit: (listener) => (exit = listener),
          close: () => exit(),
        };
      },
    },
    platform: { desktopApp: false, isPhoneApp: true },
    storage: { data: { credentials: { hostname: 'https://help.example' } } },
  });
  const token = singleSignOn.signIn('/auth/oidc/House/login', { clearCookies: true, closeCaption: 'Cancel' });
  return { token, opened, tell, exit };
}

test('a phone takes the token only from the server that it asked', async () => {
  const { token, opened, tell } = openSignIn();
  expect(opened).toEqual(['https://help.example/auth/oidc/House/login']);
  // The first three messages leave the sign-in waiting: no token, an empty one, and one from a
  // foreign origin.
  tell({ height: 400 });
  tell({ accessToken: '' });
  tell({ accessToken: 'forged' }, 'https://elsewhere.example');
  tell({ accessToken: 'real' }, 'https://help.example');
  expect(await token).toBe('real');
});

test('closing the in-app browser ends the sign-in', async () => {
  const { token, exit } = openSignIn();
  exit();
  await expect(token).rejects.toThrow('Stopped');
});

const MINUTE = 60_000;

// Sign-ons count for less than ten minutes, so 3 pass and 30 don't. A beginning 1440 minutes ahead
// has an age of a day, since the sign is dropped.
test.each([
  ['a sign-on that began here', { minutes: 3 }, true],
  ['one that began long ago', { minutes: 30 }, false],
  ['one that began tomorrow, before the clock was put back', { minutes: -1440 }, false],
  ["the server's own sign-in page", { referrer: '/auth/oidc/house/login' }, true],
  ["a link in the client's own chat", { referrer: '/chat' }, false],
  ['a link anywhere', {}, false],
  ['the page of an app', { isPhoneApp: true }, true],
])('a token in the address is awaited after %s: %j', (_, situation, isAwaited) => {
  const {
    minutes,
    referrer,
    isPhoneApp = false,
  }: { minutes?: number; referrer?: string; isPhoneApp?: boolean } = situation;
  // The referrer gets the page's own origin, so the two cases with a path differ only in whether
  // it lies under `/auth/`.
  vi.spyOn(document, 'referrer', 'get').mockReturnValue(referrer ? location.origin + referrer : '');
  // Without `minutes` no beginning is stored; the age is then counted from 0 and is far too long
  // to pass.
  const data = {
    credentials: { hostname: '' },
    signOnBegun: minutes && Date.now() - minutes * MINUTE,
  };
  const needs = { platform: fakePlatform({ isPhoneApp }), storage: { data } };
  expect(isSignOnAwaited(needs)).toBe(isAwaited);
  // The same beginning answers for no second token.
  if (minutes) expect(isSignOnAwaited(needs)).toBe(false);
});
