import type { NotificationRecord } from '../../../protocol/notifications.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { Texts } from '../../core/texts/texts.ts';
import { categoryOf, wordsOf } from './categories.ts';

export interface NotificationGroup {
  id: string;
  /** The one that came last stands first. */
  content: NotificationRecord[];
}

/** The record, with `metadata` even where it came without. */
export const completed = (record: NotificationRecord): NotificationRecord =>
  Object.assign({}, record, { metadata: fieldsOf(record?.metadata) });

/**
 * The notifications that can be shown, each once. Each is judged by itself, so that an odd one takes no other with it.
 */
export function showable(records: NotificationRecord[], texts: Pick<Texts, 't' | 'language'>) {
  const seen = new Set<string>();
  return records.map(completed).filter((record) => {
    if (seen.has(record._id)) return false;
    seen.add(record._id);
    try {
      const words = wordsOf(record, texts);
      return typeof words?.title === 'string' && typeof words.description === 'string';
    } catch {
      return false;
    }
  });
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
