import type { NotificationRecord } from '../../../protocol/notifications.ts';
import { deliver } from '../../../shared/requests/deliver.ts';
import type { Shell } from '../../core/shell.ts';

type Needs = Pick<Shell, 'broadcasts' | 'feature' | 'line' | 'logger' | 'ofSignIn' | 'page' | 'storage'>;

/** A push message brings the notification that it is about. */
const isNotification = (body: unknown): body is NotificationRecord => typeof body === 'object';

/** Tells the server where to send push messages, and does what a tapped one asks for. */
export function followPushMessages(needs: Needs, open: (tapped: NotificationRecord) => void): void {
  const { broadcasts, feature, line, logger, ofSignIn, page, storage } = needs;

  function followIntent() {
    const { type, body } = page.intent;
    // Before the server knows this client, nothing can be opened; the line asks again.
    if (!body || !line.isUp.get()) return;
    if (type !== 'clicked' && type !== 'open_notification_center') return;
    page.intent = { type: '', body: '' };
    if (type === 'clicked') return void (isNotification(body) && open(body));
    // To whoever's sign-in has ended it would say that there is nothing new.
    if (feature.getFeature('NOTIFICATION_CENTER').isAccessable()) broadcasts.send('notification:center:open');
  }

  const updatePushInfo = () =>
    storage.updatePushInfo((body) => {
      const { http, life } = ofSignIn();
      // Lost with the line, it would keep calls away from this phone until the app starts anew.
      deliver(() => http.call('PUT /api/users/me/pushInfo', { body }), { line, signal: life }).catch(
        (error) => logger.error('Notification-Service:', error),
      );
    });

  // Only then is it known who is here and what they may open.
  broadcasts.on('application:started', () => {
    line.onBack(followIntent);
    document.addEventListener('notification_clicked', followIntent);
    followIntent();
  });
  document.addEventListener('PushTokenRegistration', updatePushInfo);
  broadcasts.on('AUTH:USER_LOGGED_IN', () => {
    updatePushInfo();
    document.dispatchEvent(new Event('RegisterPush'));
  });
}
