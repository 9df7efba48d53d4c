import { labelsIn } from '../../core/documents/labels.ts';
import type { Platform } from '../../core/platform.ts';
import { FORWARDING, type StoredUser } from '../../core/records.ts';
import { createAccounts } from '../account/accounts.ts';

/** Ends forwarding to a colleague who can take calls no more, and tells the people whose calls went there. */
export function createForwarding({
  notifications,
  presence,
  records: { users },
  service,
}: Pick<Platform, 'notifications' | 'presence' | 'records' | 'service'>) {
  const accounts = service(createAccounts);

  function tell({ _id: gone, name }: StoredUser) {
    for (const user of users.where(FORWARDING, gone)) {
      const { t } = labelsIn(user.language);
      const description = t['views.notification.service.forwardingEndedText'].replace(
        '{{partner}}',
        () => name,
      );
      const title = t['views.notification.service.forwardingEndedTitle'];
      notifications.notify(user, 'info', {}, { id: 'forwarding', title, description });
      // Forwarding doesn't begin again by itself when the colleague comes back.
      const availability = {
        ...user.availability!,
        absence: { ...user.availability!.absence!, calls_forward_to: null },
      };
      presence.accountChanged(users.save({ ...user, availability }));
    }
  }

  accounts.on('deactivated', tell);
  accounts.on('deleted', tell);
}
