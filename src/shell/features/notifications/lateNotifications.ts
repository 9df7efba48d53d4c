import { loadCode } from '../../../shared/loadCode.ts';
import { state, type Readable } from '../../../shared/state.ts';
import type { Shell } from '../../core/shell.ts';
import type { NotificationService } from './notificationService.ts';
import { followPushMessages } from './pushMessages.ts';

export interface LateNotifications {
  /** Null until there was something to tell. */
  service: Readable<NotificationService | null>;
  wake(): Promise<NotificationService>;
}

/** Listens from the start, and fetches the service with the first news: most guests never need it. */
export function createLateNotifications(shell: Shell): LateNotifications {
  const { auth, line, logger, socket } = shell;
  const service = state<NotificationService | null>(null);
  let waking: Promise<NotificationService> | undefined;

  async function load() {
    const { createNotificationService } = await loadCode(() => import('./notificationService.ts'));
    const awake = shell.service(createNotificationService);
    service.set(awake);
    return awake;
  }

  /** All news wait for the same promise, so that none overtakes one whose first try failed. */
  const wake = () =>
    (waking ??= load().finally(() => {
      waking = undefined;
    }));

  function tell(news: (service: NotificationService) => unknown) {
    const awake = service.get();
    const { life } = shell.ofSignIn();
    if (awake) news(awake);
    else
      wake()
        .then((late) => life.aborted || news(late))
        .catch((error) => logger.error('Notification-Service:', error));
  }

  socket.on('notification:new', (record) => tell(({ receive }) => receive(record)));
  line.onBack(() => {
    // With a token, the sign-in may still be under way.
    if (auth.isLoggedIn() || auth.getToken()) tell(({ initialize }) => initialize());
  });
  followPushMessages(shell, (tapped) => tell(({ open }) => open(tapped)));

  return { service, wake };
}
