import { randomUUID } from 'node:crypto';

import { HTTPException } from 'hono/http-exception';

import { PLATFORMS, type AnnouncementRecord } from '../../../src/protocol/announcements.ts';
import { ROLES } from '../../../src/protocol/user.ts';
import type { ApiFamily } from '../../core/api.ts';
import { administrator, bodyOf, dateOf, isAdministrator, tokenOf } from '../../core/request.ts';

const now = () => new Date().toISOString();

const isActive = ({ start, end }: AnnouncementRecord) =>
  start !== undefined && start <= now() && (!end || now() < end);

function textOf(value: unknown): string {
  if (typeof value !== 'string' || !value.trim()) {
    throw new HTTPException(422, { message: 'TextAndTitleRequired' });
  }
  return value.trim();
}

/** A restriction as it's kept: whoever chose everybody keeps none. */
function restriction<T extends string>(known: readonly T[], chosen: unknown, all: unknown): T[] | undefined {
  const list = Array.isArray(chosen) ? known.filter((name) => chosen.includes(name)) : [];
  return all === true || list.length === 0 ? undefined : list;
}

export const announcements: ApiFamily = (api, platform) => {
  const { io, records, signIns } = platform;

  function all(): AnnouncementRecord[] {
    const isOver = ({ end, delete: isDeletedThen }: AnnouncementRecord) =>
      isDeletedThen === true && end !== undefined && end <= now();
    for (const announcement of records.announcements.all()) {
      if (isOver(announcement)) records.announcements.remove(announcement._id);
    }
    return records.announcements.all();
  }

  api.get('/api/announcements/active', (c) => {
    const user = signIns.user(tokenOf(c));
    const isFor = ({ roles }: AnnouncementRecord) =>
      !roles || (user !== undefined && (isAdministrator(user) || roles.includes(user.role)));
    return c.json(all().filter((announcement) => isActive(announcement) && isFor(announcement)));
  });

  api.get('/api/announcements', (c) => {
    administrator(c, platform);
    return c.json(all());
  });

  api.get('/api/announcements/:id', (c) => {
    administrator(c, platform);
    const announcement = records.announcements.get(c.req.param('id'));
    if (!announcement) throw new HTTPException(404, { message: 'NotFound' });
    return c.json(announcement);
  });

  api.post('/api/announcements', async (c) => {
    administrator(c, platform);
    const form = await bodyOf(c);
    const known = records.announcements.get(String(form._id));
    const saved = records.announcements.save({
      _id: known?._id ?? randomUUID(),
      title: textOf(form.title),
      text: textOf(form.text),
      platforms: restriction(PLATFORMS, form.platforms, form.allPlatforms),
      roles: restriction(ROLES, form.roles, form.allRoles),
      start: form.activate === true ? now() : dateOf(form.start),
      end: dateOf(form.end),
      inCall: form.inCall !== false,
      delete: form.delete === true,
    });
    io.emit('announcement:update');
    return c.json(saved);
  });

  api.patch('/api/announcements', async (c) => {
    administrator(c, platform);
    const { ids } = await bodyOf(c);
    if (!Array.isArray(ids)) throw new HTTPException(400, { message: 'InvalidBody' });
    for (const id of ids) records.announcements.remove(String(id));
    io.emit('announcement:update');
    return c.json({});
  });
};
