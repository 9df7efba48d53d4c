import type { AnnouncementRecord, PlatformName } from '../../../protocol/announcements.ts';

export interface Viewer {
  platform: PlatformName;
  role?: string;
  hasAdminPrivileges: boolean;
  /** The conference page is open. */
  isInCall: boolean;
}

/** An empty list, like none, leaves nobody out. */
const admits = (list: readonly string[] | undefined, entry: string) => !list?.length || list.includes(entry);

export function isVisible({ platforms, roles, inCall }: AnnouncementRecord, viewer: Viewer): boolean {
  if (viewer.isInCall && inCall === false) return false;
  if (viewer.hasAdminPrivileges) return true;
  return admits(platforms, viewer.platform) && (!viewer.role || admits(roles, viewer.role));
}

export function isActive({ start, end }: AnnouncementRecord, now = Date.now()): boolean {
  return Boolean(start) && Date.parse(start ?? '') <= now && (!end || now < Date.parse(end));
}

/** The earliest first; what has no start yet comes last. */
export const byStart = (a: AnnouncementRecord, b: AnnouncementRecord): number =>
  (a.start ? Date.parse(a.start) : Infinity) - (b.start ? Date.parse(b.start) : Infinity) || 0;
