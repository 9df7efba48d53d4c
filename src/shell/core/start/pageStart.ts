import { fieldsOf } from '../../../shared/fieldsOf.ts';
import { notificationSenderId } from '../buildProfile.ts';
import type { Host, PushService } from '../host/host.ts';
import type { Platform } from '../platform.ts';
import { PREFIX } from '../storedSettings.ts';
import { createIntentHandler, intentsOfPush } from './intents.ts';
import type { PageRecords } from './pageRecords.ts';

/** Time for a tapped push message to say why the app was opened. */
const PUSH_PATIENCE = 1500;

const LIFE = [
  ['pause', 'paused'],
  ['resume', 'resumed'],
  ['stop', 'stopped'],
] as const;

const BUTTONS = [
  'call_accept',
  'call_decline',
  'open_message',
  'open_file',
  'ring_back',
  'join_conference',
  'go_to',
];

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
    if (!host.push) return;
    startPush(host.push, platform, (registration) => {
      registration.on('registration', ({ id, type }) => {
        page.notifications = { pushToken: id, pushType: type };
        // Whoever has the whole id can send messages to this phone.
        const service = androidApp ? 'GCM' : 'iOS';
        console.log(`Push-Notification (${service}): Successfully registered with ID …${id.slice(-4)}`);
        tell('PushTokenRegistration');
      });
      for (const name of ['notification', ...BUTTONS]) {
        registration.on(name, (message) => {
          const { intents, tells } = intentsOfPush(name, message, page.callTrigger !== null);
          for (const intent of intents) setIntent(intent, message.additionalData);
          if (tells) tell(tells);
        });
      }
      registration.on('error', (error) => console.log('Push-Notification:', error));
    }).catch((error) => console.log('Push-Notification:', error));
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

const tell = (name: string) => document.dispatchEvent(new Event(name));

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch (error) {
    console.error(error);
    return {};
  }
}

async function startPush(
  push: PushService,
  { androidApp }: Platform,
  listen: (registration: ReturnType<PushService['register']>) => void,
) {
  if (androidApp) {
    listen(
      push.register({
        android: {
          senderID: notificationSenderId,
          icon: 'notification',
          clearBadge: true,
          clearNotifications: true,
        },
      }),
    );
    await push
      .createChannel({ id: 'highpri', description: 'NOXA Notifications', importance: 5, vibration: true })
      .then(
        () => console.log('Push-Notification: Channel created successfully.'),
        () => console.log('Push-Notification: Error occurred creating channel.'),
      );
  } else if (await push.isPermitted()) {
    const button = (callback: string, title: string, destructive: boolean) => ({
      callback,
      title,
      foreground: true,
      destructive,
    });
    const call = { yes: button('call_accept', 'Accept', false), no: button('call_decline', 'Decline', true) };
    listen(push.register({ ios: { alert: true, sound: true, voip: false, categories: { call } } }));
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
