import type { ConferenceState } from '../../../../../src/protocol/conference.ts';
import { MINUTE } from '../../../../core/time.ts';
import { participantIn } from '../state.ts';
import type { Act } from './rule.ts';

type Moment = Pick<Act, 'memory' | 'timestamp'>;

/** Whether a member has just refused this guest, who may be back with another client. */
export function wasJustRefused(state: ConferenceState, { sender, params, call, memory, timestamp }: Act) {
  const { guests } = memory;
  const isRecent = (at = -Infinity) => Math.abs(Date.parse(timestamp) - at) < MINUTE;
  for (const [id, { refusedAt }] of guests)
    if (!isRecent(refusedAt) && !participantIn(state, 'waitingArea', id)) guests.delete(id);

  // Many may come by the common link.
  const marks = [sender.id, params.inviteID].filter((mark) => mark !== call.defaultInvitationID).map(String);
  const refusals = [...guests.values()].filter(({ refusedAt }) => isRecent(refusedAt));
  guests.set(sender.id, { ...guests.get(sender.id), marks });
  return refusals.some((guest) => guest.marks.some((mark) => marks.includes(mark)));
}

export function noteAnswer(id: string, isAllowedToJoin: boolean, { memory, timestamp }: Moment) {
  const guest = memory.guests.get(id);
  if (guest) guest.refusedAt = isAllowedToJoin ? undefined : Date.parse(timestamp);
}
