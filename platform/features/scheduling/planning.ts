import { HTTPException } from 'hono/http-exception';

import { isPlainAddress } from '../../../src/shared/patterns/addresses.ts';
import { isFittingLength } from '../../../src/shared/rules/callLength.ts';
import { knownZone } from '../../../src/shared/timeZones.ts';
import { newToken } from '../../core/people/secrets.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { conflict, refuse } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { DAY, HOUR, MINUTE } from '../../core/time.ts';
import { createAccounts } from '../account/accounts.ts';
import { createCalls } from '../calls/calls.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { LONGEST_ADDRESS, MOST_INVITED } from '../calls/inviter.ts';
import { hostOf } from '../calls/owner.ts';
import { isOver } from '../calls/plan.ts';
import type { PlannedCall, StoredInvitation } from '../calls/table.ts';
import { isInTeamOf } from '../contacts/contacts.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createNotes } from '../records/notes.ts';
import { CONFIG } from './config.ts';
import { createNews } from './news.ts';
import { openDetails } from './table.ts';

export const REQUEST = {
  title: 'text',
  short_description: 'text',
  long_description_html: 'text',
  location: 'text',
  startDate: 'number',
  targetEndDate: 'number',
  unlockDate: 'text',
  invitations: [{ user: 'text', email: 'text' }],
  waitingArea: 'flag',
  trainingCall: 'flag',
  joinPreviewImage: { _id: 'text' },
  timeZone: 'text',
} as const;

type Request = Shaped<typeof REQUEST>;

const PICTURE_TYPES = ['image/jpeg', 'image/jpg', 'image/png'];
const LONGEST_LINE = 2000;

const LOOK_EVERY = 5 * MINUTE;
/** How long a deactivation may be a mistake; the directory is read hourly. */
const LONGEST_MISTAKE = 2 * HOUR;
/** While people wait for a call that has begun, a mistake has less time. */
const SHORTEST_MISTAKE = 5 * MINUTE;

const timeOf = (date?: number | string | null) => new Date(date ?? '').getTime() || refuse('InvalidDate');

function datesOf(request: Request) {
  const startDate = timeOf(request.startDate);
  const targetEndDate = timeOf(request.targetEndDate);
  const unlockDate = timeOf(request.unlockDate);
  if (unlockDate > startDate) refuse('InvalidDate');
  if (!isFittingLength(startDate, targetEndDate, CONFIG.scheduling)) refuse('InvalidLength');
  return { startDate, targetEndDate, unlockDate };
}

/** Makes, changes and cancels scheduled calls. What is refused changes nothing. */
export function createPlanning({ io, records, service }: Platform) {
  const { users } = records;
  const calls = service(createCalls);
  const conferences = service(createConferences);
  const fileStore = service(createFileStore);
  const news = service(createNews);
  const notes = service(createNotes);
  const details = openDetails(records);

  /** The invitations of a call. People who were invited before keep their link. */
  function invitationsOf({ invitations }: Request, owner: StoredUser, before?: PlannedCall) {
    const former = before?.plan.invitations ?? [];
    // A colleague who looks after the call finds its organizer in the list.
    const hosts = [owner._id, before?.owner._id];
    if ((invitations ?? []).filter(({ user }) => !user || !hosts.includes(user)).length > MOST_INVITED)
      refuse('TooManyInvitations');
    const known = new Set([owner._id, ...former.map(({ user }) => user)]);
    // Somebody who was deactivated since the editor listed them hears of the call once they are back.
    const isColleague = (user?: StoredUser) => user !== undefined && isInTeamOf(owner, user);
    const invited = (invitations ?? []).map(({ user, email }): Omit<StoredInvitation, 'inviteID'> => {
      if (user)
        return known.has(user) || isColleague(users.get(user)) ? { user } : refuse('InvalidInvitation');
      if (!email || email.length > LONGEST_ADDRESS || !isPlainAddress(email)) refuse('InvalidInvitation');
      const [account] = records.users.where('email', email.toLowerCase());
      return account ? { user: account._id } : { email };
    });
    const keyOf = ({ user, email }: Partial<StoredInvitation>) => user ?? email?.toLowerCase();
    // A colleague who looks after the call reads their own name in it, and is no guest for that.
    const isGuest = ({ user }: Partial<StoredInvitation>) =>
      user !== owner._id || former.some((one) => one.user === user);
    const all = [{ user: before?.owner._id ?? owner._id }, ...invited.filter(isGuest)];
    const once = new Map(all.map((one) => [keyOf(one), one]));
    return Array.from(once, ([key, one]) => ({
      ...one,
      inviteID: former.find((other) => keyOf(other) === key)?.inviteID ?? newToken(),
    }));
  }

  function pictureOf({ joinPreviewImage }: Request, owner: StoredUser, former?: string) {
    if (!joinPreviewImage) return;
    const file = fileStore.get(joinPreviewImage._id ?? '');
    const isOwnPicture = file?.metadata?.owner === owner._id && PICTURE_TYPES.includes(file.contentType);
    return file && (isOwnPicture || file._id === former) ? file._id : refuse('InvalidPicture');
  }

  /**
   * Ends the planned call as long as nobody is in it. Those who wait go back to its lobby, because their invitation may
   * have changed.
   */
  function clear({ _id }: PlannedCall) {
    if (!conferences.closeEmpty(_id)) throw conflict('CallInUse');
  }

  async function cancel(call: PlannedCall) {
    clear(call);
    const picture = details.get(call._id)?.picture;
    calls.cancel(call);
    details.remove(call._id);
    await Promise.all([news.changed(call._id, call), picture && fileStore.remove(picture)]);
  }

  /** Tells who looks after the call from now on. One that nobody can look after is cancelled. */
  async function lookAfter(call: PlannedCall) {
    const host = hostOf(call, users);
    if (!host) {
      const { startDate } = call.plan;
      // A deactivation may be a mistake, and nobody can take the mails back.
      const { inactiveSince = 0 } = users.get(call.owner._id) ?? {};
      const patience = Math.max(
        inactiveSince + SHORTEST_MISTAKE,
        Math.min(inactiveSince + LONGEST_MISTAKE, startDate),
      );
      if (Math.max(startDate - DAY, patience) > Date.now()) return;
      // A deleted owner may be alone in the call. Their sign-out comes first, and empties it.
      await undefined;
      return cancel(call);
    }
    const user = host._id;
    if (user === (call.deputy?.user ?? call.owner._id)) return;
    const invitation = call.plan.invitations.find((one) => one.user === user);
    const deputy = user === call.owner._id ? undefined : (invitation ?? { user, inviteID: newToken() });
    await news.passedOn(call, calls.plan({ ...call, deputy }));
  }

  function lookAfterAll(some = calls.allPlanned()) {
    for (const call of some) {
      if (isOver(call, Date.now())) continue;
      lookAfter(call).catch((error: unknown) => {
        // A call in use can't be cancelled, and just goes on.
        if (!(error instanceof HTTPException)) console.error('Scheduled call:', error);
      });
    }
  }
  const accounts = service(createAccounts);
  accounts.on('deleted', ({ _id, team = '', teams }) => {
    for (const call of calls.plannedBy(_id))
      if (call.owner._id === _id) calls.plan({ ...call, formerTeams: [team, ...teams] });
  });
  for (const change of ['deactivated', 'reactivated', 'deleted'] as const)
    accounts.on(change, ({ _id }) => lookAfterAll(calls.plannedBy(_id)));
  conferences.onChange(({ _id }) => {
    const call = calls.planned(_id);
    if (!call || conferences.find(_id) || hostOf(call, users)) return;
    const now = Date.now();
    const { startDate, targetEndDate } = call.plan;
    // Its owner may be back by then, or soon enough for those who haven't come yet.
    if (startDate > now || call.participants.every(({ user }) => user === call.owner._id)) return;
    // The call went on without its owner. Nobody could cancel it now, so its time ends here.
    calls.plan({ ...call, plan: { ...call.plan, targetEndDate: Math.min(targetEndDate, now) } });
  });
  // Earlier versions made the colleague the owner.
  for (const { awaitedOwner, ...call } of calls.allPlanned()) {
    if (!awaitedOwner) continue;
    const { _id, name, email } = users.get(awaitedOwner) ?? call.owner;
    const deputy = call.plan.invitations.find(({ user }) => user === call.owner._id);
    calls.plan({ ...call, owner: { _id, name, email }, deputy });
  }
  // Links in the mails need the port.
  io.httpServer.once('listening', () => lookAfterAll());
  const clock = setInterval(lookAfterAll, LOOK_EVERY).unref();

  return {
    stop: () => clearInterval(clock),
    cancel,
    async save(owner: StoredUser, request: Request, before?: PlannedCall) {
      const title = request.title?.trim() ? request.title : refuse('MissingTitle');
      const [description, location] = [request.short_description ?? '', request.location ?? ''];
      if ([title, description, location].some(({ length }) => length > LONGEST_LINE)) refuse('TextTooLong');
      const plan = {
        ...datesOf(request),
        invitations: invitationsOf(request, owner, before),
        waitingArea: request.waitingArea === true,
        trainingCall: request.trainingCall === true,
        timeZone: knownZone(request.timeZone) ?? before?.plan.timeZone,
      };
      const picture = pictureOf(request, owner, before && details.get(before._id)?.picture);
      if (before) clear(before);

      const links = new Set(plan.invitations.map(({ inviteID }) => inviteID));
      const isSomebodyOut = before?.plan.invitations.some(({ inviteID }) => !links.has(inviteID));
      const stored = before ?? calls.create(owner, {});
      details.save({ _id: stored._id, html: request.long_description_html ?? '', location, picture });
      const call = calls.plan({
        ...stored,
        // Those who are no longer invited know the common link, too.
        ...(isSomebodyOut && { defaultInvitationID: newToken() }),
        ...{ title, description, plan },
      });
      if (before && before.title !== title) notes.rename(call._id, title);
      await news.changed(call._id, before, call);
      return call;
    },
  };
}
