/*
 * Guards that return what a handler needs or throw to end the request. They build on one another:
 * groupOwner calls member, which calls chatter, so the right to chat is checked first, then the
 * chat's existence, then membership and last ownership.
 */
import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import { FEATURE_NOT_ENABLED } from '../../../src/protocol/chat.ts';
import type { Platform } from '../../core/platform.ts';
import { forbidden, notFound, signedIn } from '../../core/request.ts';
import { createChats } from './chats.ts';

/** Ends the requests of those who have no business in a chat. */
export function createAdmission(platform: Pick<Platform, 'service' | 'signIns'>) {
  const chats = platform.service(createChats);

  function chatter(c: Context, user = signedIn(c, platform)) {
    if (!chats.hasChat(user)) throw new HTTPException(403, { res: c.text(FEATURE_NOT_ENABLED, 403) });
    return user;
  }

  function member(c: Context, id: string, asker?: ReturnType<typeof signedIn>) {
    const user = chatter(c, asker);
    const chat = chats.tables.chats.get(id);
    if (!chat) throw notFound();
    const membership = chats.memberOf(id, user._id);
    if (!membership) throw forbidden();
    return { user, chat, membership };
  }

  function groupOwner(c: Context, id: string) {
    const admitted = member(c, id);
    // The owner comes from ownerOf, not from the stored field, so whoever stands in for a
    // deactivated owner passes as well.
    if (admitted.chat.type !== 'group' || chats.ownerOf(admitted.chat) !== admitted.user._id)
      throw forbidden();
    return admitted;
  }

  return { chatter, member, groupOwner };
}
