import type { MessageRecord } from './chat.ts';
import type { Empty } from './contract.ts';
import type { FileRecord } from './files.ts';
import type { PushInfo } from './user.ts';

/** The date is when it begins. Servers may leave out all but what their own text needs. */
interface ScheduledPlan {
  call?: string;
  title?: string;
  date?: string;
}

interface ScheduledCall {
  call: string;
  title: string;
  invitations?: { user?: { _id: string }; inviteID: string }[];
}

/** What the server tells about each kind of notification. */
export interface NotificationMetadata {
  chat: { msg?: MessageRecord };
  file: { file?: FileRecord; partner?: { name?: string } };
  /** `id` is the caller's e-mail address. By their account a server tells the one that they have now. */
  missed_call: { partner?: { id: string; name?: string; user?: string } };
  conference_invite: { partner?: { name?: string }; call?: string; inviteID?: string };
  scheduled_call_active: ScheduledCall & { date: string };
  scheduled_call_started: ScheduledCall;
  scheduled_call_invite: ScheduledPlan & { date: string };
  scheduled_call_updated: ScheduledPlan & { title: string };
  scheduled_call_cancelled: ScheduledPlan & { title: string };
  join_request: { inquirer?: { user?: { name?: string; email?: string }; callID?: string } };
  info: unknown;
}

export type NotificationCategory = keyof NotificationMetadata;

export interface NotificationOf<Category extends NotificationCategory> {
  _id: string;
  category: Category;
  date: string;
  is_read: boolean;
  /** Its button can't be pressed. */
  is_disabled?: boolean;
  /** The recipient. */
  user?: { _id: string };
  metadata: NotificationMetadata[Category];
  /** Only an information has these three: `id` is the same for all that belong together. */
  id?: string;
  title?: string;
  description?: string;
}

/** One notification of the signed-in user. */
export type NotificationRecord = {
  [Category in NotificationCategory]: NotificationOf<Category>;
}[NotificationCategory];

declare module './contract.ts' {
  interface ToServer {
    'notification:dismissAllNotifications': Empty;
  }
  interface FromServer {
    'notification:new': NotificationRecord;
    /** What they were about is over. Servers may leave it out. */
    'notification:removed': { ids: string[] };
  }
  interface Rest {
    'GET /api/users/me/notifications': { answer: NotificationRecord[] };
    /** Marks it as read; the status is 304 when it was already. */
    'PUT /api/users/me/notifications/:id': { answer: unknown };
    'DELETE /api/users/me/notifications/:id': { answer: unknown };
    'PUT /api/users/me/pushInfo': { body: PushInfo; answer: unknown };
  }
}
