import { expect, test } from 'vitest';

import type { InAppBrowser } from '../host/host.ts';
import { createSingleSignOn } from './singleSignOn.ts';

function openSignIn() {
  let tell!: Parameters<InAppBrowser['onMessage']>[0];
  let exit!: () => void;
  const opened: string[] = [];
  const singleSignOn = createSingleSignOn({
    host: {
      openBrowser(url) {
        opened.push(url);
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
