import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { Host } from '../host/host.ts';
import type { Platform } from '../platform.ts';
import { PREFIX } from '../storage/storedSettings.ts';
import { createIntentHandler } from './intents.ts';
import type { PageRecords } from './pageRecords.ts';

/** Time for a tapped push message to say why the app was opened. */
const PUSH_PATIENCE = 1500;

const LIFE = [
  ['pause', 'paused'],
  ['resume', 'resumed'],
  ['stop', 'stopped'],
] as const;

export const createPageRecords = (): PageRecords => ({
  deviceReady: { ready: false },
  noxaAppStarted: false,
  notifications: { pushToken: '', pushType: '' },
  intent: { type: '', body: '' },
  callTrigger: null,
  launchurl: '',
});

interface Needs {
  page: PageRecords;
  host: Host;
  platform: Platform;
  startNOXAApp(): void;
}

/** Everything before the shell: waits for the host, takes push messages and launch links, and says why it starts. */
export function initializeApp({ page, host, platform, startNOXAApp }: Needs): void {
  const { iOSApp, androidApp, isPhoneApp } = platform;
  const intentHandler = createIntentHandler(page, startNOXAApp);
  let defaultIntent: ReturnType<typeof setTimeout> | undefined;

  function setIntent(type: string, body: unknown = '') {
    clearTimeout(defaultIntent);
    if (type === 'default') host.hideSplash?.();
    page.intent = { type, body: typeof body === 'string' && body ? parsed(body) : body };
    intentHandler();
  }

  function registerForPush() {
    const { push } = host;
    if (!push) return;
    import('./push.ts')
      .then(({ listenToPush }) => listenToPush({ page, platform, push, setIntent }))
      .catch((error) => console.log('Push-Notification:', error));
  }

  function launch(launchurl: string) {
    page.launchurl = launchurl;
    document.dispatchEvent(new CustomEvent('launchurlEvent', { detail: { launchurl } }));
  }

  for (const [event, what] of LIFE) {
    host.on(event, () => setTimeout(() => console.log(`Application is ${what} (Initialize).`)));
  }

  if ((iOSApp && isPhoneApp) || androidApp) {
    host.on('ready', () => {
      page.deviceReady.ready = true;
      // First of all, so that a facility of the host that fails doesn't keep the shell from starting.
      defaultIntent = setTimeout(setIntent, PUSH_PATIENCE, 'default');
      if (iOSApp) {
        host.injectCookie?.({ domain: 'localhost', name: 'serviceToken', path: '/', value: 'null' }).then(
          () => console.log('Cookies initialized.'),
          (error) => console.log('Error while initiating cookies.', error),
        );
        host.installMedia?.();
      }
      // The settings write "null" until somebody has signed in.
      if ((localStorage.getItem(`${PREFIX}pushInfo`) ?? 'null') !== 'null') registerForPush();
      else document.addEventListener('RegisterPush', registerForPush, { once: true });
    });
  } else {
    page.deviceReady.ready = true;
    setIntent('default');
  }

  Object.assign(globalThis, { handleOpenURL: (url: string) => setTimeout(launch, 0, url) });
  host.messages?.on('launchUrl', (content) => {
    const { launchurl } = fieldsOf(content);
    if (typeof launchurl === 'string') launch(launchurl);
  });
  host.messages?.send('getLaunchUrl');
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch (error) {
    console.error(error);
    return {};
  }
}

export interface AccessToken {
  token: string;
  /** Came back from a single sign-on, so the page that the person had left may open again. */
  isSingleSignOn: boolean;
}

/** The host puts a token on the page, a single sign-on into the address, where it must not stay. */
export function takeAccessToken(): AccessToken | null {
  const url = new URL(location.href);
  const fromAddress = url.searchParams.get('access_token');
  if (url.searchParams.has('access_token')) {
    url.searchParams.delete('access_token');
    history.replaceState(history.state, '', url);
  }
  const { accessToken } = globalThis as { accessToken?: string };
  if (accessToken) return { token: accessToken, isSingleSignOn: false };
  // No header could carry other characters.
  return fromAddress && /^[!-~]+$/.test(fromAddress) ? { token: fromAddress, isSingleSignOn: true } : null;
}
