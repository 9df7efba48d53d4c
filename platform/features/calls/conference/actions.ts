/*
 * Turns an action that a client sent into the next state of a conference. The action's name picks
 * a rule, the destination is narrowed to the participants on whom that rule lets the sender act,
 * and the rule computes the outcome for them. Nothing is stored or sent here: the caller does that
 * with the returned outcome.
 */
import type { ConferenceState, Participant } from '../../../../src/protocol/conference.ts';
import { collaborationRules } from './rules/collaboration.ts';
import { deviceRules } from './rules/devices.ts';
import { featureRules } from './rules/features.ts';
import { historyRules } from './rules/history.ts';
import { mediaRules } from './rules/media.ts';
import { membershipRules, withDoorkeepers } from './rules/membership.ts';
import { connectAgreed, recordingRules } from './rules/recording.ts';
import type { Act, Outcome, Rule } from './rules/rule.ts';
import { snapshotRules } from './rules/snapshots.ts';
import { participantIn } from './state.ts';

/** For each action, who may send it and what it does. An action that isn't listed changes nothing. */
const RULES = new Map(
  Object.entries({
    ...membershipRules,
    ...mediaRules,
    ...deviceRules,
    ...historyRules,
    ...collaborationRules,
    ...featureRules,
    ...snapshotRules,
    ...recordingRules,
  }),
);

type Request = Omit<Act, 'targets'>;

/** The ids of the participants whom a destination names, as far as the sender may act on them. */
function targetsOf(
  state: ConferenceState,
  { may, area }: Rule,
  destination: unknown,
  { sender, params }: Request,
): string[] {
  // Such a sender need not be in the active area, so the lookup below would turn them away. They
  // can act on themselves alone.
  if (may === 'at the door') return destination === 'me' ? [sender.id] : [];
  const actor = participantIn(state, 'activeArea', sender.id);
  if (!actor) return [];
  const isMeant = ({ id }: Participant) => {
    if (destination === 'me') return id === sender.id;
    if (destination === 'all') return true;
    if (destination === 'others') return id !== sender.id;
    // The destination comes unchecked from a client: a value of another kind matches nobody.
    return Array.isArray(destination) ? destination.includes(id) : destination === id;
  };
  return state[area ?? 'activeArea'].participants
    .filter((target) => isMeant(target) && may(actor, target, params))
    .map(({ id }) => id);
}

export function apply(state: ConferenceState, name: string, destination: unknown, request: Request): Outcome {
  const rule = RULES.get(name);
  const targets = rule ? targetsOf(state, rule, destination, request) : [];
  // Handing back the same state object makes the caller find no changes, so no new version goes
  // out.
  if (!rule || targets.length === 0) return { state };
  const result = rule.does(state, { ...request, targets });
  // A rule may return a bare state or an outcome with extras such as messages to deliver.
  const outcome = 'state' in result ? result : { state: result };
  return { ...outcome, state: withDoorkeepers(connectAgreed(outcome.state, request.memory), request.call) };
}
