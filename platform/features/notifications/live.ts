import type { LiveFamily } from '../../core/live.ts';

export const notifications: LiveFamily = ({ conferences, notifications, records }) => {
  // A customer with an account who wasn't there for a service session reads later who called.
  conferences.onChange(({ endedAt, calledUser = '', owner, participants }) => {
    const called = records.users.get(calledUser);
    if (!endedAt || !called || participants.some(({ id }) => id === called.email)) return;
    notifications.notify(called, 'missed_call', { partner: { id: owner.email, name: owner.name } });
  });

  return {
    known: {
      'notification:dismissAllNotifications': (_, { user }) => {
        if (user) notifications.dismissAll(user);
      },
    },
  };
};
