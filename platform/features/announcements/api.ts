/*
 * Stores announcements, hands out those that are active for whoever asks, and tells open pages
 * when to ask again. Each save or removal goes through `tell`, which emits the event and has
 * `follow` set the timer for the next start or end. Ended announcements marked for deletion have
 * no timer of their own: `all` removes them when somebody reads the list.
 */
import { randomUUID } from 'node:crypto';

import { HTTPException } from 'hono/http-exception';

import { PLATFORMS, type AnnouncementRecord } from '../../../src/protocol/announcements.ts';
import { ROLES } from '../../../src/protocol/user.ts';
import type { ApiFamily } from '../../core/api.ts';
import { administrator, dateOf, found, invalidBody, isAdministrator, tokenOf } from '../../core/request.ts';
import { openAnnouncements } from './table.ts';

const FORM = {
  _id: 'text',
  title: 'text',
  text: 'text',
  platforms: ['text'],
  allPlatforms: 'flag',
  roles: ['text'],
  allRoles: 'flag',
  start: 'text',
  activate: 'flag',
  end: 'text',
  inCall: 'flag',
  delete: 'flag',
} as const;

/** In ms. No timer lasts for longer than some weeks. */
const LONGEST_WAIT = 24 * 60 * 60 * 1000;

/**
 * This form has a fixed width and is in UTC, so comparing two such texts compares their times.
 */
const now = () => new Date().toISOString();

/**
 * The start belongs to the active time and the end doesn't: at exactly `end` the announcement is
 * over. Without a start it isn't active at all.
 */
const isActive = ({ start, end }: AnnouncementRecord) =>
  start !== undefined && start <= now() && (!end || now() < end);

function required(value?: string | null): string {
  if (!value?.trim()) {
    throw new HTTPException(422, { message: 'TextAndTitleRequired' });
  }
  return value.trim();
}

/** The restriction as it's stored: none when the announcement is for everybody. */
function restriction<T extends string>(known: readonly T[], chosen: unknown, all: unknown): T[] | undefined {
  // Filtering the known names drops unknown and repeated ones and keeps their fixed order: with
  // `a` and `b` known, a choice of `b`, `x`, `b` gives just `b`. If none is left, there is no
  // restriction.
  const list = Array.isArray(chosen) ? known.filter((name) => chosen.includes(name)) : [];
  return all === true || list.length === 0 ? undefined : list;
}

export const announcements: ApiFamily = (route, platform) => {
  const { io, records, signIns } = platform;
  const table = openAnnouncements(records);

  let nextChange: NodeJS.Timeout | undefined;
  /** Open pages show an announcement from its start to its end. */
  function follow() {
    // Only one timer is pending at a time, since each call replaces the previous one.
    clearTimeout(nextChange);
    const moments = table
      .all()
      .flatMap(({ start, end }) => [start, end].map((date) => Date.parse(date ?? '')));
    // Missing dates parse to NaN, which fails the comparison. With no moment ahead the minimum is
    // Infinity, so the wait is capped at a day.
    const next = Math.min(...moments.filter((moment) => moment > Date.now()));
    const wait = Math.min(next - Date.now(), LONGEST_WAIT);
    // A change 30 hours away first waits 24 hours, then runs `follow` again, which waits the other
    // 6 and tells. `unref` lets the process exit while the timer is pending.
    nextChange = setTimeout(next - Date.now() > LONGEST_WAIT ? follow : tell, wait).unref();
  }
  function tell() {
    io.emit('announcement:update');
    follow();
  }
  // Picks up the dates already stored when the platform starts.
  follow();

  function all(): AnnouncementRecord[] {
    const isOver = ({ end, delete: isDeletedThen }: AnnouncementRecord) =>
      isDeletedThen === true && end !== undefined && end <= now();
    for (const announcement of table.all()) {
      if (isOver(announcement)) table.remove(announcement._id);
    }
    return table.all();
  }

  route('GET /api/announcements/active', (c) => {
    const user = signIns.user(tokenOf(c));
    // No roles means everybody, guests included. Administrators see announcements for other roles
    // too.
    const isFor = ({ roles }: AnnouncementRecord) =>
      !roles || (user !== undefined && (isAdministrator(user) || roles.includes(user.role)));
    return all().filter((announcement) => isActive(announcement) && isFor(announcement));
  });

  route('GET /api/announcements/', (c) => {
    administrator(c, platform);
    return all();
  });

  route('GET /api/announcements/:id', (c) => {
    administrator(c, platform);
    return found(table.get(c.req.param('id')));
  });

  route('POST /api/announcements', { who: administrator, body: FORM }, (_, { body: form }) => {
    const known = table.get(form._id ?? '');
    // An ID that isn't in the table is replaced by a fresh one, so clients can't choose IDs.
    // `required` throws while the record is being built, before anything is stored.
    const saved = table.save({
      _id: known?._id ?? randomUUID(),
      title: required(form.title),
      text: required(form.text),
      platforms: restriction(PLATFORMS, form.platforms, form.allPlatforms),
      roles: restriction(ROLES, form.roles, form.allRoles),
      start: form.activate === true ? now() : dateOf(form.start),
      end: dateOf(form.end),
      inCall: form.inCall !== false,
      delete: form.delete === true,
    });
    tell();
    return saved;
  });

  route(
    'PATCH /api/announcements/',
    { who: administrator, body: { ids: ['text'] } },
    (_, { body: { ids } }) => {
      if (!ids) throw invalidBody();
      for (const id of ids) table.remove(id);
      tell();
    },
  );
};
