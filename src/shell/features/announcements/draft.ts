import type { AnnouncementForm, AnnouncementRecord, PlatformName } from '../../../protocol/announcements.ts';
import type { Role } from '../../../protocol/user.ts';
import { joinGroups } from '../../components/records/joinGroups.ts';

/** An announcement while it's written. */
export interface AnnouncementDraft {
  _id?: string;
  title: string;
  text: string;
  allPlatforms: boolean;
  platforms: PlatformName[];
  allRoles: boolean;
  roles: Role[];
  /** It starts when it's saved. */
  activate: boolean;
  start: Date | null;
  /** Whether the announcement has an end. */
  deactivate: boolean;
  end: Date | null;
  delete: boolean;
  inCall: boolean;
}

export const emptyDraft: AnnouncementDraft = {
  title: '',
  text: '',
  allPlatforms: true,
  platforms: [],
  allRoles: true,
  roles: [],
  activate: false,
  start: null,
  deactivate: false,
  end: null,
  delete: false,
  inCall: true,
};

const dateOf = (text?: string) => (text ? new Date(text) : null);

export function draftOf({
  platforms = [],
  roles = [],
  start,
  end,
  ...rest
}: AnnouncementRecord): AnnouncementDraft {
  return {
    ...emptyDraft,
    ...rest,
    allPlatforms: platforms.length === 0,
    platforms,
    allRoles: roles.length === 0,
    roles,
    start: dateOf(start),
    deactivate: Boolean(end),
    end: dateOf(end),
  };
}

/** `mine` with what others have changed since `before`. A switch goes with what it opens. */
export const joinDrafts = joinGroups<AnnouncementDraft>(
  ['allPlatforms', 'platforms'],
  ['allRoles', 'roles'],
  ['activate', 'start'],
  ['deactivate', 'end', 'delete'],
);

/** What else follows when somebody turns a switch. */
export function change(draft: AnnouncementDraft, changes: Partial<AnnouncementDraft>): AnnouncementDraft {
  const next = { ...draft, ...changes };
  if (changes.allPlatforms) next.platforms = [];
  if (changes.allRoles) next.roles = [];
  if (changes.activate === false) next.start = null;
  // With an end in the past it would stay hidden.
  if (changes.activate && next.end && next.end.getTime() <= Date.now()) next.deactivate = false;
  if (!next.deactivate) Object.assign(next, { end: null, delete: false });
  return next;
}

const isDate = (date: Date | null): date is Date => date !== null && !Number.isNaN(date.getTime());

/** The text key of the first thing that is missing. */
export function faultOf(draft: AnnouncementDraft): string | undefined {
  const { title, text, allPlatforms, platforms, activate, start, deactivate, end } = draft;
  const faults: [boolean, string][] = [
    [!title.trim() || !text.trim(), 'textAndTitleRequired'],
    [!allPlatforms && platforms.length === 0, 'platformRequired'],
    [!activate && !isDate(start), 'startRequired'],
    [deactivate && !isDate(end), 'endRequired'],
  ];
  const fault = faults.find(([isWrong]) => isWrong)?.[1];
  return fault && `admin.announcement.error.${fault}`;
}

/** What is sent. An empty list together with its flag means everybody. */
export function formOf(draft: AnnouncementDraft): AnnouncementForm {
  const { allPlatforms, platforms, allRoles, roles, activate, start, deactivate, end } = draft;
  return {
    ...draft,
    platforms: allPlatforms ? [] : platforms,
    roles: allRoles ? [] : [...new Set<Role>([...roles, 'admin'])],
    start: activate || !isDate(start) ? undefined : start.toISOString(),
    end: deactivate && isDate(end) ? end.toISOString() : undefined,
  };
}
