import type { ConferenceState } from '../../../../../src/protocol/conference.ts';
import { MINUTE } from '../../../../core/time.ts';
import { about } from '../memory.ts';
import { participantIn } from '../state.ts';
import type { Act } from './rule.ts';

type Moment = Pick<Act, 'memory' | 'timestamp'>;

/** Whether a member has just refused this guest, who may be back with another client. */
export function wasJustRefused(state: ConferenceState, { sender, params, call, memory, timestamp }: Act) {
  const { people } = memory;
  const isRecent = (at = -Infinity) => Math.abs(Date.parse(timestamp) - at) < MINUTE;
  for (const [id, person] of people) {
    if (isRecent(person.refusedAt)) continue;
    person.refusedAt = undefined;
    // One link can bring any number of guests, so those who have gone are forgotten.
    const isGone = !person.wasAdmitted && !participantIn(state, 'waitingArea', id);
    if (isGone && id !== sender.id) people.delete(id);
  }

  // Many guests share the common link, so it doesn't identify one.
  const marks = [sender.id, params.inviteID].filter((mark) => mark !== call.defaultInvitationID).map(String);
  about(memory, sender.id).marks = marks;
  return [...people.values()].some(
    (guest) => isRecent(guest.refusedAt) && guest.marks?.some((mark) => marks.includes(mark)),
  );
}

export function noteAnswer(id: string, isAllowedToJoin: boolean, { memory, timestamp }: Moment) {
  about(memory, id).refusedAt = isAllowedToJoin ? undefined : Date.parse(timestamp);
}
