/*
 * Serves the HTTP routes that list, create, change, mute, leave and delete chats, and the one for
 * a group's icon. A request first passes through `admitted`, which yields the user, chat or
 * membership to work with. Creating and changing a group share the helpers that check names, ids
 * and contacts, and these run before anything is written. Members are told of a change after the
 * tables are saved, so that a client asking again reads the new state.
 */
import { randomUUID } from 'node:crypto';

import { HTTPException } from 'hono/http-exception';

import { LONGEST_DESCRIPTION, LONGEST_GROUP_NAME } from '../../../src/protocol/chat.ts';
import type { ApiFamily } from '../../core/api.ts';
import type { StoredUser } from '../../core/records.ts';
import { forbidden, invalidBody, notFound } from '../../core/request.ts';
import { createContacts } from '../contacts/contacts.ts';
import { signedInReader } from '../files/transfer.ts';
import { createAdmission } from './admission.ts';
import { createChats } from './chats.ts';
import { ICON_TYPE, iconOf } from './icon.ts';
import { createMessages } from './messages.ts';
import { memberId, type StoredChat } from './table.ts';

const MOST_MEMBERS = 200;

const USER = { _id: 'text' } as const;
const DETAILS = { name: 'text', description: 'text', icon: 'text' } as const;

type Given = string | null | undefined;

/**
 * The name is measured after trimming, the description as it came. A name of nothing but spaces is
 * refused, while an absent description becomes an empty one.
 */
function wordsOf(given: { name?: Given; description?: Given }) {
  const name = given.name?.trim() ?? '';
  const description = given.description ?? '';
  if (!name || name.length > LONGEST_GROUP_NAME || description.length > LONGEST_DESCRIPTION) {
    throw new HTTPException(422, { message: 'InvalidGroup' });
  }
  return { name, description };
}

/**
 * Entries without an id and duplicates fall away before the count, so one user named 201 times is
 * one id. 200 different ids pass, 201 are refused.
 */
function idsOf(users: ({ _id?: Given } | null | undefined)[]): string[] {
  const ids = [...new Set(users.flatMap((user) => user?._id ?? []))];
  if (ids.length > MOST_MEMBERS) throw new HTTPException(422, { message: 'TooManyMembers' });
  return ids;
}

export const chatsApi: ApiFamily = (route, platform) => {
  const { records, service } = platform;
  const chats = service(createChats);
  const messages = service(createMessages);
  const admitted = service(createAdmission);
  const { tables } = chats;

  // An empty list passes, so a group can be saved without newcomers.
  function refuseStrangers(user: StoredUser, ids: string[]) {
    const known = new Set(
      service(createContacts)
        .all(user)
        .map(({ _id }) => _id),
    );
    if (!ids.every((id) => known.has(id))) throw forbidden();
  }

  /** Whether somebody has left since the owner read the list. Who was added anew has another `joined`. */
  function hasLeftSince(chat: string, user: Given, joined: Given) {
    // Without this check, an owner who saves a list read before somebody left would bring that
    // person back as a newcomer.
    const member = tables.members.get(memberId(chat, user ?? ''));
    return member?.left !== undefined && member.joined === joined;
  }

  /** Null removes the icon; undefined leaves it as it is. */
  function withIcon(chat: StoredChat, content: Given): StoredChat {
    if (content === undefined) return chat;
    if (content) tables.icons.save({ _id: chat._id, content });
    else tables.icons.remove(chat._id);
    // The picture lies in `icons` under the chat's id; the chat itself holds a random id, new for
    // each picture, by which a change can be noticed.
    return { ...chat, icon: content ? randomUUID() : undefined };
  }

  route('GET /api/chats', { work: 5 }, async (c) => {
    const { _id } = admitted.chatter(c);
    // Messages may still be being marked read in steps, and would otherwise be counted in
    // `unreadMessages`.
    await messages.caughtUp(tables.members.where('user', _id).map((member) => member._id));
    return tables.members
      .where('user', _id)
      .flatMap(({ chat, left }) => (left ? [] : (tables.chats.get(chat) ?? [])))
      .map((chat) => chats.asChat(chat, _id));
  });

  route(
    'POST /api/chats',
    {
      who: (c) => admitted.chatter(c),
      body: { ...DETAILS, type: 'text', partner: 'text', participants: [USER] },
      work: 10,
    },
    async (_, { user, body }) => {
      if (body.type === 'direct' && body.partner) {
        refuseStrangers(user, [body.partner]);
        return chats.asChat(chats.between(user._id, body.partner), user._id);
      }
      const others = idsOf(body.participants ?? []).filter((id) => id !== user._id);
      // A direct chat without a partner gets this far too, and ends here as invalid.
      if (body.type !== 'group' || others.length === 0) throw invalidBody();
      refuseStrangers(user, others);
      const words = wordsOf(body);
      // Drawn before the chat is created, so that a bad picture ends the request with nothing
      // stored.
      const icon = body.icon ? await iconOf(body.icon) : undefined;
      const chat = chats.create({ ...words, type: 'group', owner: user._id }, others);
      // The icon is stored under the chat's id, so the chat has to exist first and is saved a
      // second time with its `icon`.
      const saved = tables.chats.save(withIcon(chat, icon));
      messages.tellUpdated(chat._id, user._id);
      return chats.asChat(saved, user._id);
    },
  );

  route(
    'PUT /api/chats',
    {
      who: (c) => admitted.chatter(c),
      body: {
        ...DETAILS,
        _id: 'text',
        owner: USER,
        participants: [{ user: USER, joined: 'text', left: 'text' }],
      },
      work: 10,
    },
    async (c, { body }) => {
      const id = body._id ?? '';
      // A client that keeps the picture sends back the icon id it has read, which must not reach
      // `iconOf`, as it is no data address. Kept or left out, the icon becomes undefined and
      // stays; null removes it.
      const isKept = body.icon === admitted.groupOwner(c, id).chat.icon;
      const icon = isKept ? undefined : body.icon && (await iconOf(body.icon));

      // Asked again: the group may have changed while its icon was drawn.
      const { user, chat } = admitted.groupOwner(c, id);
      // Read before any change, as the dismissals below go through those who were members until
      // now.
      const present = chats.membersOf(id);
      const wanted = idsOf(
        (body.participants ?? []).flatMap(({ user, joined, left }) =>
          left || hasLeftSince(id, user?._id, joined) ? [] : user,
        ),
      );
      // Somebody who left earlier counts as a newcomer again, and so has to be among the owner's
      // contacts.
      const newcomers = wanted.filter((one) => !chats.memberOf(id, one));
      // Say A owns the group but is inactive, and B looks after it. If B saves with B as owner, A
      // stays the stored owner as long as A is on the list; if B takes A off it, B becomes the
      // owner.
      const named = body.owner?._id ?? user._id;
      // A colleague who looks after the group while its owner is away doesn't take it from the owner.
      const owner = named === user._id && wanted.includes(chat.owner) ? chat.owner : named;
      // An owner off the list would be dismissed below and leave the group with an owner who isn't
      // in it.
      if (!wanted.includes(owner)) throw new HTTPException(422, { message: 'InvalidOwner' });
      refuseStrangers(user, newcomers);
      const words = wordsOf(body);

      const saved = tables.chats.save(withIcon({ ...chat, ...words, owner }, icon));
      for (const member of present) if (!wanted.includes(member.user)) messages.dismiss(member);
      for (const newcomer of newcomers) chats.admit(id, newcomer);
      // Comes after the newcomers are admitted, so that they are told as well.
      messages.tellUpdated(id, user._id);
      return chats.asChat(saved, user._id);
    },
  );

  route('DELETE /api/chats/:id', async (c) => {
    const { _id: id } = admitted.groupOwner(c, c.req.param('id')).chat;
    // Kept for `tellClosed`, since the rows are gone by then.
    const present = chats.membersOf(id);
    records.together(() => {
      // This includes the rows of those who have left. A chat with no rows at all counts as being
      // removed, so if the process ends during `removeChat`, the next start finishes the work.
      for (const { _id } of tables.members.where('chat', id)) tables.members.remove(_id);
      tables.icons.remove(id);
    });
    for (const member of present) messages.tellClosed(member);
    await messages.removeChat(id);
  });

  route('GET /api/chats/:id/icon', (c) => {
    const { chat } = admitted.member(c, c.req.param('id'), signedInReader(c, platform));
    const icon = tables.icons.get(chat._id);
    if (!icon) throw notFound();
    return c.body(Buffer.from(icon.content, 'base64'), 200, { 'Content-Type': ICON_TYPE });
  });

  route('POST /api/chats/:id/actions/leavegroup', (c) => {
    const { user, chat, membership } = admitted.member(c, c.req.param('id'));
    // `ownerOf` rather than the stored owner: a member who stands in for an absent owner can't
    // leave either.
    if (chat.type !== 'group' || chats.ownerOf(chat) === user._id) throw forbidden();
    // Lets this person post one `left_chat` event although they are no longer a member.
    messages.dismiss(membership, { mayTakeLeave: true });
  });

  route('POST /api/chats/:id/actions/mute', (c) => {
    const { user, chat, membership } = admitted.member(c, c.req.param('id'));
    // This is a toggle, so a repeated request undoes the first.
    tables.members.save({ ...membership, muted: !membership.muted });
    return chats.asChat(chat, user._id);
  });
};
