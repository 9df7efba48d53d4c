import type { NotificationCategory } from '../../../src/protocol/notifications.ts';
import { holdsSkill } from '../../../src/shared/rules/permissions.ts';
import type { Platform } from '../../core/platform.ts';
import { createCalls } from '../calls/calls.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { membersOf } from '../calls/conference/memory.ts';
import { createInviter, isOf } from '../calls/inviter.ts';
import { hostOf, ownerOf } from '../calls/owner.ts';
import { invitationsOf, isOver } from '../calls/plan.ts';
import type { PlannedCall, StoredInvitation } from '../calls/table.ts';
import { lobbyOf } from './live.ts';
import { openProgress, type StoredProgress } from './table.ts';

const LOOK_EVERY = 1000;

/** Writes the start as the organizer reads it, since a mail goes to people in any place. */
const writeStart = ({ startDate, timeZone }: PlannedCall['plan']) =>
  new Intl.DateTimeFormat('en-GB', {
    weekday: 'short',
    day: 'numeric',
    month: 'short',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    timeZoneName: 'short',
    timeZone,
  }).format(startDate);

/** These notifications tell what becomes of a planned call. Each replaces the one before. */
const PLANS: NotificationCategory[] = [
  'scheduled_call_invite',
  'scheduled_call_updated',
  'scheduled_call_cancelled',
];
/** These notifications tell that one can come in. */
const OPENINGS: NotificationCategory[] = ['scheduled_call_active', 'scheduled_call_started'];

const SUBJECTS = { invite: 'Invitation', updated: 'Changed', cancelled: 'Cancelled' };

/** Tells the people of a scheduled call what becomes of it: by mail, and users by a notification too. */
export function createNews({ io, mails, notifications, records, service }: Platform) {
  const calls = service(createCalls);
  const conferences = service(createConferences);
  const { linkTo } = service(createInviter);
  const progress = openProgress(records);
  /** For each call: when its door opens and, once it is open, when the call's time is over. */
  const due = new Map<string, number>();

  const usersOf = (call: PlannedCall) =>
    invitationsOf(call).flatMap(({ user: id = '', inviteID }) => {
      const user = records.users.get(id);
      return user ? { user, invitations: [{ user: { _id: id }, inviteID }] } : [];
    });

  /** Whether this step is told for the first time, also across a restart. */
  function isFirst(_id: string, step: Exclude<keyof StoredProgress, '_id'>) {
    const told = progress.get(_id);
    if (!told?.[step]) progress.save({ ...told, _id, [step]: true });
    return !told?.[step];
  }

  /** Lets in those who came early and asked, if everybody else may now come in without asking. */
  function letEarlyIn(id: string) {
    const conference = conferences.find(id);
    const host = conference?.state.activeArea.participants.find((one) => holdsSkill('join_response', one));
    if (host && conference?.state.waitingArea.isAutoAllowing)
      conferences.act(conference, host, 'join_auto_allow', { isAllowedToAutoJoin: true });
  }

  function openDoors() {
    for (const [id, moment] of due) {
      if (moment > Date.now()) continue;
      const call = calls.planned(id);
      const isPast = call && isOver(call, Date.now());
      // A call in which people go on talking can still be joined.
      if (isPast && conferences.find(id)) continue;
      due.delete(id);
      if (isPast) {
        takeBack(call);
        progress.remove(id);
      }
      if (!call || isPast) continue;
      due.set(id, call.plan.targetEndDate);
      letEarlyIn(id);
      if (!isFirst(id, 'isActiveTold')) continue;
      const about = { call: id, title: call.title, date: new Date(call.plan.startDate).toISOString() };
      for (const { user, invitations } of usersOf(call)) {
        notifications.notify(user, 'scheduled_call_active', { ...about, invitations });
      }
    }
  }

  for (const call of calls.allPlanned()) {
    // One that has ended while the platform was down may still be told as open.
    if (!isOver(call, Date.now()) || progress.get(call._id)) due.set(call._id, call.plan.unlockDate);
  }
  const clock = setInterval(openDoors, LOOK_EVERY).unref();

  conferences.onChange(({ _id }) => {
    const call = calls.planned(_id);
    const conference = conferences.find(_id);
    const present = new Set(conference && membersOf(conference).map(({ id }) => id));
    // The owner who looks in early has not started it.
    if (!call || present.size === 0 || call.plan.unlockDate > Date.now() || !isFirst(_id, 'isStartTold'))
      return;
    for (const { user, invitations } of usersOf(call)) {
      if (present.has(user.email)) continue;
      notifications.notify(user, 'scheduled_call_started', { call: _id, title: call.title, invitations });
    }
  });

  async function tell(
    call: PlannedCall,
    what: keyof typeof SUBJECTS,
    { user: id, email, inviteID }: StoredInvitation,
    ...remarks: string[]
  ) {
    const { title, plan } = call;
    const user = records.users.get(id ?? '');
    const to = user?.email ?? email;
    if (!to) return;
    if (user) {
      notifications.takeBack(user, isOf(call, PLANS));
      const date = new Date(plan.startDate).toISOString();
      notifications.notify(user, `scheduled_call_${what}`, { call: call._id, title, date });
    }
    // A deactivated person gets no mail. When they are back, the notification tells them what has changed.
    if (user?.inactiveSince) return;
    const lines = [
      title,
      ...remarks,
      `Organizer: ${ownerOf(records, call).name}`,
      `Start: ${writeStart(plan)}`,
    ];
    if (what !== 'cancelled') lines.push('Open this link to join:', linkTo(call, inviteID));
    // Without this mail the call is planned all the same.
    await mails
      .send({ to, subject: `${SUBJECTS[what]}: ${title}`, text: lines.join('\n') })
      .catch(console.error);
  }

  const has = (call: PlannedCall | undefined, { inviteID }: Pick<StoredInvitation, 'inviteID'>) =>
    call !== undefined && invitationsOf(call).some((one) => one.inviteID === inviteID);

  /** Removes the news that the call is open or has begun, for people who are no longer invited to this time. */
  function takeBack(before: PlannedCall, after?: PlannedCall) {
    const isMoved = before.plan.startDate !== after?.plan.startDate;
    for (const { user, invitations } of usersOf(before)) {
      if (!isMoved && invitations.every((one) => has(after, one))) continue;
      notifications.takeBack(user, isOf(before, OPENINGS));
    }
  }

  /** Whoever looks after a call knows what becomes of it. */
  function othersIn(call?: PlannedCall) {
    const host = call && hostOf(call, records.users);
    return call ? invitationsOf(call).filter(({ user = '' }) => user !== host?._id) : [];
  }

  return {
    /** Somebody else looks after the call from now on. */
    async passedOn(before: PlannedCall, after: PlannedCall) {
      takeBack(before, after);
      const inviteID = after.defaultInvitationID;
      const remark = `${ownerOf(records, after).name} looks after this call from now on.`;
      await Promise.all([
        before.deputy && tell(after, 'updated', { ...before.deputy, inviteID }, remark),
        after.deputy && tell(after, 'invite', after.deputy, remark),
      ]);
    },
    /** A call was made (no `before`), changed, or cancelled (no `after`). */
    async changed(id: string, before?: PlannedCall, after?: PlannedCall) {
      if (before?.plan.startDate !== after?.plan.startDate) progress.remove(id);
      if (before) {
        io.to(lobbyOf(id)).emit('scheduling:call-ended', { callID: id });
        takeBack(before, after);
      }
      if (after) due.set(id, after.plan.unlockDate);
      await Promise.all([
        ...othersIn(after).map((one) => tell(after!, has(before, one) ? 'updated' : 'invite', one)),
        ...othersIn(before).flatMap((one) => (has(after, one) ? [] : tell(before!, 'cancelled', one))),
      ]);
    },
    stop: () => clearInterval(clock),
  };
}
