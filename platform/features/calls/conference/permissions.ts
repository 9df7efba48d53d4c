import type { ConferenceState, Participant } from '../../../../src/protocol/conference.ts';
import { participantIn } from './state.ts';

/** All that somebody may send whom the list doesn't show. Their rules ask whether the sender was let in. */
const AT_THE_DOOR = new Set(['join_request', 'join_cancel', 'join', 'timeout', 'hang_up']);

/** What members say or do about their own devices. Everything else takes a skill, towards oneself too. */
const OWN_BUSINESS = new Set([
  'muted_session',
  'unmuted_session',
  'couple_session',
  'decouple_session',
  'updated_session',
  'change_capabilities',
  'change_device',
  'flashlight',
]);

function mayAct(name: string, actor: Participant, target: Participant) {
  const isOneself = actor.id === target.id;
  if (isOneself && OWN_BUSINESS.has(name)) return true;
  const roles: string[] = isOneself ? ['me'] : target.roles;
  const skill = Object.entries(actor.skills).find(([known]) => known === name)?.[1] ?? [];
  return skill.some(({ type, content }) => (type === 'id' ? content === target.id : roles.includes(content)));
}

/** Whom a destination names, as far as the sender may act on them. */
export function targetsOf(
  state: ConferenceState,
  senderID: string,
  name: string,
  destination: unknown,
): string[] {
  if (AT_THE_DOOR.has(name)) return destination === 'me' ? [senderID] : [];
  const actor = participantIn(state, 'activeArea', senderID);
  if (!actor) return [];
  const isMeant = ({ id }: Participant) => {
    if (destination === 'me') return id === senderID;
    if (destination === 'all') return true;
    if (destination === 'others') return id !== senderID;
    return Array.isArray(destination) ? destination.includes(id) : destination === id;
  };
  return state[name === 'join_response' ? 'waitingArea' : 'activeArea'].participants
    .filter((target) => isMeant(target) && mayAct(name, actor, target))
    .map(({ id }) => id);
}
