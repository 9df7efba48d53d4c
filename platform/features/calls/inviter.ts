import type { NotificationCategory, NotificationRecord } from '../../../src/protocol/notifications.ts';
import { isRecord } from '../../../src/shared/checks/isRecord.ts';
import { isEmailAddress, readPhoneNumber } from '../../../src/shared/patterns/addresses.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { MINUTE } from '../../core/time.ts';
import { createContacts } from '../contacts/contacts.ts';
import { createCalls } from './calls.ts';
import { createMissedCalls } from './missedCalls.ts';
import type { StoredCall } from './table.ts';

export const MOST_INVITED = 200;

/** The notifications of these kinds that tell of a call. */
export const isOf =
  ({ _id }: Pick<StoredCall, '_id'>, categories: NotificationCategory[]) =>
  ({ category, metadata }: NotificationRecord) =>
    categories.includes(category) && fieldsOf(metadata).call === _id;

/** In ms. For so long invited people may wait in a call whose maker never got the answer that it was made. */
export const LONGEST_WAIT = 5 * MINUTE;

export const LONGEST_ADDRESS = 254;

interface Invited {
  /** Ids of users. */
  contacts: Set<string>;
  addresses: Set<string>;
  numbers: Set<string>;
}

/** Asks people into a call that begins now: colleagues by a notification, others by mail or SMS. */
export function createInviter({ address, mails, notifications, records, service }: Platform) {
  const calls = service(createCalls);
  const contacts = service(createContacts);
  const missedCalls = service(createMissedCalls);
  const waits = new Set<NodeJS.Timeout>();

  const linkTo = (call: Pick<StoredCall, '_id'>, inviteID: string) =>
    `${address()}/join/${call._id}/${inviteID}`;

  /** The invitations lead nowhere any more. Whoever was called and never came reads who called. */
  function takeBack(call: StoredCall) {
    const { calledUser, invited = [], owner, participants } = call;
    const come = participants.map(({ user }) => user);
    for (const id of new Set([calledUser, ...invited, ...come])) {
      const user = records.users.get(id ?? '');
      const hasWaited = user && notifications.takeBack(user, isOf(call, ['conference_invite']));
      const isMissed = !come.includes(id) && (hasWaited || id === calledUser);
      if (user && isMissed) missedCalls.note({ id: owner.email, name: owner.name }, user);
    }
  }

  /** Takes the invitations back if nobody enters the call. */
  function watch(callID: string) {
    const wait = setTimeout(() => {
      waits.delete(wait);
      const call = calls.get(callID);
      if (call && !call.startedAt && !call.endedAt) takeBack(call);
    }, LONGEST_WAIT).unref();
    waits.add(wait);
  }

  return {
    linkTo,
    takeBack,

    /**
     * The people whom a client's list names. Null when an entry is no address, no number and none of the inviter's
     * contacts.
     */
    read(inviter: StoredUser, invitations: unknown = []): Invited | null {
      if (!Array.isArray(invitations) || invitations.length > MOST_INVITED) return null;
      const known = new Set(contacts.all(inviter).map(({ _id }) => _id));
      const invited: Invited = { contacts: new Set(), addresses: new Set(), numbers: new Set() };
      for (const invitation of invitations) {
        const { type, value } = fieldsOf(invitation);
        // A contact of a service session stands in an invitation, one of a group call by itself.
        const id = textOf(fieldsOf(isRecord(value) ? value : invitation)._id);
        const text = typeof value === 'string' && value.length <= LONGEST_ADDRESS ? value : '';
        const number = type === 'phone' && readPhoneNumber(text);
        if (number) invited.numbers.add(number);
        else if (type === 'email' && isEmailAddress(text)) invited.addresses.add(text.toLowerCase());
        else if (known.has(id)) invited.contacts.add(id);
        else if (id !== inviter._id) return null;
      }
      return invited;
    },

    async invite(call: StoredCall, invited: Invited) {
      calls.invite(call._id, invited.contacts);
      if (invited.contacts.size > 0) watch(call._id);
      const { _id, defaultInvitationID: inviteID, owner, title } = call;
      for (const id of invited.contacts) {
        const user = records.users.get(id);
        const news = { partner: { name: owner.name }, call: _id, inviteID };
        if (user) notifications.notify(user, 'conference_invite', news);
      }
      const subject = `${owner.name} asks you into a service session`;
      const text = `${subject}${title && `: ${title}`}\nOpen this link to join:\n${linkTo(call, inviteID)}`;
      await Promise.all([
        ...Array.from(invited.addresses, (to) => mails.send({ to, subject, text })),
        ...Array.from(invited.numbers, (to) => mails.sms({ to, text })),
      ]);
    },

    stop: () => waits.forEach(clearTimeout),
  };
}
