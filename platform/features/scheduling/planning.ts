import { HTTPException } from 'hono/http-exception';

import { isPlainAddress } from '../../../src/shared/patterns/addresses.ts';
import { isFittingLength } from '../../../src/shared/rules/callLength.ts';
import { knownZone } from '../../../src/shared/timeZones.ts';
import { newToken } from '../../core/people/secrets.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { conflict, refuse } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { DAY, HOUR } from '../../core/time.ts';
import { createAccounts } from '../account/accounts.ts';
import { successorOf } from '../account/successors.ts';
import { createCalls } from '../calls/calls.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { LONGEST_ADDRESS, MOST_INVITED } from '../calls/inviter.ts';
import { isOver } from '../calls/plan.ts';
import type { PlannedCall, StoredInvitation } from '../calls/table.ts';
import { createContacts } from '../contacts/contacts.ts';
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
  const calls = service(createCalls);
  const conferences = service(createConferences);
  const contacts = service(createContacts);
  const fileStore = service(createFileStore);
  const news = service(createNews);
  const notes = service(createNotes);
  const details = openDetails(records);

  /** The invitations of a call. People who were invited before keep their link. */
  function invitationsOf({ invitations }: Request, owner: StoredUser, before?: PlannedCall) {
    const former = before?.plan.invitations ?? [];
    if ((invitations ?? []).filter(({ user }) => user !== owner._id).length > MOST_INVITED)
      refuse('TooManyInvitations');
    const known = new Set([
      owner._id,
      ...contacts.all(owner).map(({ _id }) => _id),
      ...former.map(({ user }) => user),
    ]);
    const invited = (invitations ?? []).map(({ user, email }): Omit<StoredInvitation, 'inviteID'> => {
      if (user) return known.has(user) ? { user } : refuse('InvalidInvitation');
      if (!email || email.length > LONGEST_ADDRESS || !isPlainAddress(email)) refuse('InvalidInvitation');
      const [account] = records.users.where('email', email.toLowerCase());
      return account ? { user: account._id } : { email };
    });
    const keyOf = ({ user, email }: Partial<StoredInvitation>) => user ?? email?.toLowerCase();
    const owners = [{ user: before?.awaitedOwner ?? owner._id }, { user: owner._id }];
    const once = new Map([...owners, ...invited].map((one) => [keyOf(one), one]));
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

  const isActive = (user?: StoredUser) => user !== undefined && !user.inactiveSince;

  function entrust(call: PlannedCall, { _id, name, email }: StoredUser, awaitedOwner?: string) {
    const { invitations } = call.plan;
    const isInvited = invitations.some(({ user }) => user === _id);
    const own = isInvited ? [] : [{ user: _id, inviteID: newToken() }];
    const plan = { ...call.plan, invitations: [...invitations, ...own] };
    return calls.plan({ ...call, owner: { _id, name, email }, awaitedOwner, plan });
  }

  /** Without an owner nobody could start, move or cancel a call, and the guests would wait before the door. */
  async function passOn(call: PlannedCall, { team = '', teams = [] }: Partial<StoredUser> = {}) {
    const { users } = records;
    const invited = call.plan.invitations.flatMap(({ user = '' }) => users.get(user) ?? []);
    const left = { sharedWithUsers: invited.map(({ _id }) => _id), formerTeams: [team, ...teams] };
    const successor = successorOf(left, invited) ?? successorOf(left, users.all());
    if (!successor) {
      // A deactivation may be a mistake, and nobody can take the mails back.
      const { inactiveSince = 0 } = users.get(call.owner._id) ?? {};
      if (Math.min(inactiveSince + DAY, call.plan.startDate - DAY) > Date.now()) return;
      // The former owner may be alone in the call. Their sign-out comes first, and empties it.
      await undefined;
      return cancel(call);
    }
    const awaited = [call.awaitedOwner, call.owner._id].find((id = '') => users.get(id));
    await news.tellOne(entrust(call, successor, awaited), 'invite', successor._id);
  }

  function follow(left: PlannedCall[], change: (call: PlannedCall) => Promise<void>) {
    for (const call of left) {
      if (isOver(call, Date.now())) continue;
      change(call).catch((error: unknown) => {
        // A call in use can't be cancelled, and just goes on.
        if (!(error instanceof HTTPException)) console.error('Scheduled call:', error);
      });
    }
  }
  const accounts = service(createAccounts);
  for (const end of ['deactivated', 'deleted'] as const) {
    accounts.on(end, (user) => follow(calls.plannedBy(user._id), (call) => passOn(call, user)));
  }
  accounts.on('reactivated', (user) =>
    follow(calls.awaiting(user._id), (call) => news.tellOne(entrust(call, user), 'updated', call.owner._id)),
  );
  conferences.onChange(({ _id }) => {
    const call = calls.planned(_id);
    if (!call || conferences.find(_id) || isActive(records.users.get(call.owner._id))) return;
    // The call went on without its owner. Nobody could cancel it now, so its time ends here.
    const now = Date.now();
    const { startDate, targetEndDate } = call.plan;
    const dates = { startDate: Math.min(startDate, now), targetEndDate: Math.min(targetEndDate, now) };
    calls.plan({ ...call, plan: { ...call.plan, ...dates } });
  });
  // Earlier versions left calls without an owner. Links in the mails about them need the port.
  function lookAfterAll() {
    for (const call of calls.allPlanned()) {
      const owner = records.users.get(call.owner._id);
      if (!isActive(owner)) follow([call], () => passOn(call, owner));
    }
  }
  io.httpServer.once('listening', lookAfterAll);
  const clock = setInterval(lookAfterAll, HOUR).unref();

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
