import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { notificationSenderId } from '../buildProfile.ts';
import type { PushMessage, PushService } from '../host/host.ts';
import type { Platform } from '../platform.ts';
import type { CallTrigger, PageRecords } from './pageRecords.ts';

const BUTTONS = [
  'call_accept',
  'call_decline',
  'open_message',
  'open_file',
  'ring_back',
  'join_conference',
  'go_to',
];

interface Step {
  intents: string[];
  /** The document event that tells the running shell. */
  tells?: 'callControl:callTrigger' | 'notification_clicked';
}

const opensNotification: Step = { intents: ['clicked'], tells: 'notification_clicked' };

/** What a tap on a push message, or on one of its buttons, asks for. */
function intentsOfPush(
  name: string,
  { additionalData = {} }: PushMessage,
  pending: CallTrigger | null,
): Step {
  const { callerId = pending?.id } = fieldsOf(additionalData.metadata);
  const isPending = pending !== null && callerId === pending.id;
  const answer = (intent: string): Step => {
    // The answer to another caller still waits for the line. There is room for one, and an accepted call goes first.
    if (pending?.accepted && !isPending && intent === 'call_decline') return { intents: [] };
    return { intents: isPending ? [intent] : ['call', intent], tells: 'callControl:callTrigger' };
  };
  if (name === 'call_accept' || name === 'call_decline') return answer(name);
  if (name !== 'notification') return opensNotification;

  const { category, foreground } = additionalData;
  if (foreground) return { intents: [] };
  if (!category) return { intents: ['default'] };
  if (category === 'call') return answer('call_accept');
  if (category === 'missed_call' || category === 'conference_invite') {
    return { intents: ['open_notification_center'], tells: 'notification_clicked' };
  }
  return opensNotification;
}

const tell = (name: string) => document.dispatchEvent(new Event(name));

interface Needs {
  page: Pick<PageRecords, 'callTrigger' | 'notifications'>;
  platform: Platform;
  push: PushService;
  setIntent(type: string, body: unknown): void;
}

/** Registers a phone for push messages, and makes an intent of each that is tapped. */
export function listenToPush({ page, platform, push, setIntent }: Needs): Promise<void> {
  return startPush(push, platform, (registration) => {
    registration.on('registration', ({ registrationId, registrationType }) => {
      page.notifications = { pushToken: registrationId, pushType: registrationType };
      // Only the end of the id is logged: with all of it, anybody could send messages to this phone.
      const service = platform.androidApp ? 'GCM' : 'iOS';
      console.log(
        `Push-Notification (${service}): Successfully registered with ID …${registrationId.slice(-4)}`,
      );
      tell('PushTokenRegistration');
    });
    for (const name of ['notification', ...BUTTONS]) {
      registration.on(name, (message) => {
        const { intents, tells } = intentsOfPush(name, message, page.callTrigger);
        for (const intent of intents) setIntent(intent, message.additionalData);
        if (tells) tell(tells);
      });
    }
    registration.on('error', (error) => console.log('Push-Notification:', error));
  });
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
  } else {
    // No answer tells whether the person has been asked yet; the system does so once, and remembers.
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
