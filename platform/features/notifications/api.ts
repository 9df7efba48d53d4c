/*
 * Lets signed-in users list, mark as read and remove their notifications, and registers the phone
 * that gets their push messages. The routes for a single notification go through `own`, which
 * compares its user with the one signed in. Names and addresses of callers are filled in while
 * listing, and phones are kept in the users' records.
 */
import type { NotificationRecord } from '../../../src/protocol/notifications.ts';
import { Instead, type ApiFamily } from '../../core/api.ts';
import { asDelivered } from '../../core/notifications.ts';
import { digest } from '../../core/people/secrets.ts';
import type { StoredUser } from '../../core/records.ts';
import { found, invalidBody, signedIn, tokenOf } from '../../core/request.ts';

/** The user's record is read at every request, so it stays small. */
const MOST_DEVICES = 20;
/**
 * Counts the characters of token and type together.
 */
const LONGEST_DEVICE = 4096;

export const notifications: ApiFamily = (route, platform) => {
  const { notifications, users } = platform.records;

  // Somebody else's notification looks the same as an unknown one, so the answer doesn't reveal
  // that it exists.
  function own({ _id: user }: StoredUser, id: string) {
    const found = notifications.get(id);
    return found?.user === user ? found : undefined;
  }

  /** Adds the caller's present address to a missed call, so that they can be called back. */
  function withCaller(notification: NotificationRecord): NotificationRecord {
    if (notification.category !== 'missed_call') return notification;
    const { partner } = notification.metadata;
    const caller = users.get(partner?.user ?? '');
    if (!partner || !caller) return notification;
    // Goes into a copy for the answer. The stored notification keeps its details, so a later
    // change of the caller's name or address shows at the next listing.
    return { ...notification, metadata: { partner: { ...partner, id: caller.email, name: caller.name } } };
  }

  route('GET /api/users/me/notifications', (c) =>
    notifications.where('user', signedIn(c, platform)._id).map(asDelivered).map(withCaller),
  );

  route('PUT /api/users/me/notifications/:id', (c) => {
    const notification = own(signedIn(c, platform), c.req.param('id'));
    // Nothing is saved if the notification is already read or isn't the user's own.
    if (!notification || notification.is_read) return new Instead(c.body(null, 304));
    notifications.save({ ...notification, is_read: true });
  });

  route('DELETE /api/users/me/notifications/:id', (c) => {
    notifications.remove(found(own(signedIn(c, platform), c.req.param('id')))._id);
  });

  route(
    'PUT /api/users/me/pushInfo',
    { who: signedIn, body: { pushToken: 'text', pushType: 'text' } },
    (c, { user, body: { pushToken, pushType } }) => {
      if (!pushToken || !pushType || pushToken.length + pushType.length > LONGEST_DEVICE) throw invalidBody();
      // The digest ties the phone to this sign-in without storing the token itself.
      const phone = { pushToken, pushType, signIn: digest(tokenOf(c)) };
      for (const { _id, pushInfo = [] } of users.all()) {
        // Drops entries with the same phone or the same sign-in, for all users. So a phone belongs
        // to one person, and a sign-in has one phone.
        const others = pushInfo.filter((one) => one.pushToken !== pushToken && one.signIn !== phone.signIn);
        // The newest phone stands last, so the cut takes the oldest: 20 others and this one make
        // 21, and the first goes.
        if (_id === user._id) users.change(_id, { pushInfo: [...others, phone].slice(-MOST_DEVICES) });
        // Others may have signed out on this phone while it was offline: it stops getting their messages.
        else if (others.length < pushInfo.length) users.change(_id, { pushInfo: others });
      }
    },
  );
};
