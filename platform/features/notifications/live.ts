/*
 * Removes a user's notifications when their client asks for it; without a user the message does
 * nothing.
 */
import type { LiveFamily } from '../../core/live.ts';

export const dismissing: LiveFamily = (live, { records: { notifications } }) => {
  live.known('notification:dismissAllNotifications', (_, { user }) => {
    if (!user) return;
    for (const { _id } of notifications.where('user', user._id)) notifications.remove(_id);
  });
};
