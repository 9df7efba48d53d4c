import { randomUUID } from 'node:crypto';

import type {
  NotificationCategory,
  NotificationMetadata,
  NotificationRecord,
} from '../../src/protocol/notifications.ts';
import { isRecord } from './isRecord.ts';
import type { Presence } from './presence.ts';
import type { Records, StoredCall, StoredNotification, StoredUser } from './records.ts';

export type Notifications = ReturnType<typeof createNotifications>;

const asDelivered = ({ user, ...rest }: StoredNotification) =>
  ({ ...rest, user: { _id: user } }) as NotificationRecord;

/** What people are told when something concerns them, whether they are there or not. */
export function createNotifications(records: Records, presence: Pick<Presence, 'send'>) {
  const { notifications, users } = records;

  function notify<Category extends NotificationCategory>(
    { _id: user, email }: Pick<StoredUser, '_id' | 'email'>,
    category: Category,
    metadata: NotificationMetadata[Category],
  ) {
    const date = new Date().toISOString();
    const saved = notifications.save({ _id: randomUUID(), user, category, metadata, date, is_read: false });
    presence.send(email, 'notification:new', asDelivered(saved));
  }

  const own = (user: StoredUser, id: string) => {
    const found = notifications.get(id);
    return found?.user === user._id ? found : undefined;
  };

  return {
    notify,
    /** Tells the colleagues whom somebody asked into their call. `invitations` is what a client sent. */
    invite({ _id: call, defaultInvitationID: inviteID, owner }: StoredCall, invitations: unknown) {
      const invited = new Set<string>();
      for (const invitation of Array.isArray(invitations) ? invitations : []) {
        // A contact of a service session stands in an invitation, one of a group call by itself.
        const contact = isRecord(invitation) && isRecord(invitation.value) ? invitation.value : invitation;
        if (isRecord(contact)) invited.add(String(contact._id));
      }
      invited.delete(owner._id);
      for (const id of invited) {
        const user = users.get(id);
        if (user) notify(user, 'conference_invite', { partner: { name: owner.name }, call, inviteID });
      }
    },
    /** All of a user's, the oldest first. */
    of: ({ _id }: StoredUser) => notifications.where('user', _id).map(asDelivered),
    /** False when there was nothing to change. */
    markAsRead(user: StoredUser, id: string) {
      const notification = own(user, id);
      if (!notification || notification.is_read) return false;
      notifications.save({ ...notification, is_read: true });
      return true;
    },
    remove(user: StoredUser, id: string) {
      const notification = own(user, id);
      if (notification) notifications.remove(id);
      return notification !== undefined;
    },
    dismissAll({ _id }: StoredUser) {
      for (const notification of notifications.where('user', _id)) notifications.remove(notification._id);
    },
  };
}
