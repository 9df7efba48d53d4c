import type { Role } from './user.ts';

export const PLATFORMS = ['ios', 'android', 'desktop', 'smartglasses', 'web'] as const;

export type PlatformName = (typeof PLATFORMS)[number];

/** What administrators tell everybody, or some, for a time. */
export interface AnnouncementRecord {
  _id: string;
  title: string;
  text: string;
  /** The platforms and roles that see it. Without a list, or with an empty one, all do. */
  platforms?: PlatformName[];
  roles?: Role[];
  /** Without a start it isn't active yet; without an end it stays. */
  start?: string;
  end?: string;
  /** Shown during calls, too. */
  inCall: boolean;
  /** The server deletes it when it has ended. */
  delete?: boolean;
}

/** What `POST /api/announcements` takes; a record without `_id` is a new one. */
export interface AnnouncementForm extends Omit<AnnouncementRecord, '_id'> {
  _id?: string;
  /** No restriction: the list concerned is empty. */
  allPlatforms?: boolean;
  allRoles?: boolean;
  /** Whether the announcement starts now. */
  activate?: boolean;
  /** Whether the announcement has an end. */
  deactivate?: boolean;
}

declare module './contract.ts' {
  interface FromServer {
    'announcement:update': void;
  }
  interface Rest {
    'GET /api/announcements/active': { answer: AnnouncementRecord[] };
    'GET /api/announcements/': { answer: AnnouncementRecord[] };
    'GET /api/announcements/:id': { answer: AnnouncementRecord };
    'POST /api/announcements': { body: AnnouncementForm; answer: AnnouncementRecord };
    /** Deletes the announcements with these ids. */
    'PATCH /api/announcements/': { body: { ids: string[] }; answer: unknown };
  }
}
