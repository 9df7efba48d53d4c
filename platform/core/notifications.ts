import { randomUUID } from 'node:crypto';

import type {
  NotificationCategory,
  NotificationMetadata,
  NotificationRecord,
} from '../../src/protocol/notifications.ts';
import type { Mails } from './mails.ts';
import type { Presence } from './people/presence.ts';
import type { Records, StoredNotification, StoredUser } from './records.ts';

export type Notifications = ReturnType<typeof createNotifications>;

export const asDelivered = ({ user, ...rest }: StoredNotification) =>
  ({ ...rest, user: { _id: user } }) as NotificationRecord;

/** A phone gets push messages for these, because its app may be asleep. */
const PUSHED: NotificationCategory[] = ['missed_call', 'conference_invite'];

/** In ms. A phone that is on has woken by then. */
const LONGEST_WAKING = 10_000;

/** What people are told when something concerns them, whether they are there or not. */
export function createNotifications(
  { notifications, users }: Pick<Records, 'notifications' | 'users'>,
  presence: Pick<Presence, 'clientOf' | 'send' | 'whereabouts'>,
  mails: Pick<Mails, 'push'>,
) {
  /**
   * Sends a push message to all phones on which the user is signed in. One that rings, and so comes with `isUnheard`, goes
   * to the phone that they have just used. It may be off: if `isUnheard` still holds after a while, the others ring, too.
   */
  function push(
    { _id, email: to }: Pick<StoredUser, '_id' | 'email'>,
    additionalData: object,
    isUnheard?: () => boolean,
  ) {
    const last = presence.whereabouts(to)?.signIn;
    const send = (isMeant: (signIn?: string) => boolean) => {
      const phones = (users.get(_id)?.pushInfo ?? []).filter(({ signIn }) => isMeant(signIn));
      for (const { pushToken } of phones) mails.push({ to, pushToken, additionalData }).catch(console.error);
      return phones.length > 0;
    };
    const isUsed = (signIn?: string) => last !== undefined && signIn === last;
    if (!isUnheard || !send(isUsed)) send(() => true);
    else setTimeout(() => isUnheard() && send((signIn) => !isUsed(signIn)), LONGEST_WAKING).unref();
  }

  return {
    push,
    notify<Category extends NotificationCategory>(
      { _id: user, email }: Pick<StoredUser, '_id' | 'email'>,
      category: Category,
      metadata: NotificationMetadata[Category],
      words?: Category extends 'info' ? Pick<StoredNotification, 'id' | 'title' | 'description'> : never,
    ) {
      const own = { _id: randomUUID(), user, date: new Date().toISOString(), is_read: false };
      const saved = notifications.save({ ...words, ...own, category, metadata });
      const told = asDelivered(saved);
      presence.send(email, 'notification:new', told);
      if (PUSHED.includes(category) && !presence.clientOf(email)) push({ _id: user, email }, told);
      return saved._id;
    },
    /** Removes what leads nowhere any more, also where it is on screen. Returns whether there was any. */
    takeBack(
      { _id: user, email }: Pick<StoredUser, '_id' | 'email'>,
      isOver: (notification: NotificationRecord) => boolean,
    ): boolean {
      const over = notifications.where('user', user).filter((one) => isOver(asDelivered(one)));
      for (const { _id } of over) notifications.remove(_id);
      if (over.length > 0) {
        presence.send(email, 'notification:removed', { ids: over.map(({ _id }) => _id) });
      }
      return over.length > 0;
    },
  };
}
