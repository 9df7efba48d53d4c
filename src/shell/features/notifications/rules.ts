import type { NotificationRecord } from '../../../protocol/notifications.ts';
import { categoryOf } from './categories.ts';

export interface NotificationGroup {
  id: string;
  /** The one that came last stands first. */
  content: NotificationRecord[];
}

/** What belongs together, the group with the latest arrival first. `notifications` stand in the order of their arrival. */
export function groupNotifications(notifications: readonly NotificationRecord[]): NotificationGroup[] {
  const groups = new Map<string, NotificationRecord[]>();
  for (const notification of notifications) {
    const id = categoryOf(notification)?.group(notification);
    if (id === undefined) continue;
    const before = groups.get(id) ?? [];
    // Taken out first, it moves to the end.
    groups.delete(id);
    groups.set(id, [notification, ...before]);
  }
  return Array.from(groups, ([id, content]) => ({ id, content })).toReversed();
}

export const isUnread = ({ is_read }: NotificationRecord): boolean => is_read === false;
