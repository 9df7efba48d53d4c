import type {
  ActionName,
  ConferenceState,
  DeliveredAction,
  Participant,
  SkillName,
  WrittenNotes,
} from '../../../../../src/protocol/conference.ts';
import type { Party } from '../../../../../src/protocol/connection.ts';
import { hasPermission } from '../../../../../src/shared/rules/permissions.ts';
import type { Sender } from '../../../../core/people/presence.ts';
import type { StoredCall } from '../../table.ts';
import type { Memory } from '../memory.ts';
import { changeActive } from '../state.ts';

/** The parameters of an action, unchecked, as a client sent them. */
export type Params = Record<string, unknown>;

/** One action as the server judges it. */
export interface Act {
  sender: Sender;
  params: Params;
  /** The ids of the participants whom the action concerns, as far as the sender may act on them. */
  targets: string[];
  call: StoredCall;
  memory: Memory;
  timestamp: string;
  /** The id for a new entry of the history. */
  entryID: string;
}

export interface Outcome {
  state: ConferenceState;
  deliver?: { to: string; action: DeliveredAction }[];
  /** The people who may enter the call from now on, with the names under which they do. */
  admits?: Party[];
  /** The id of somebody who is to be rung back into the call. */
  reinvites?: string;
  /** Notes to write into the record of the call. */
  notes?: WrittenNotes;
  /** An encryption key to write into the sender's user record. */
  encryptionKey?: string;
}

/** Whether a member may aim an action at this target. */
export type May = (actor: Participant, target: Participant, params: Params) => boolean;

export interface Rule {
  /** "at the door": the sender needn't be in the call. Then `does` checks whether they were let in. */
  may: May | 'at the door';
  /** The area of the action's targets, if it isn't the active area. */
  area?: 'waitingArea';
  does(state: ConferenceState, act: Act): ConferenceState | Outcome;
}

export type Rules = Partial<Record<ActionName, Rule>>;

/** In characters. The longest name of a codec, a device or a quality. */
export const LONGEST_NAME = 200;

export const oneself: May = (actor, target) => actor.id === target.id;
export const others: May = (actor, target) => actor.id !== target.id;

/** Allows the action to members with this skill, towards the participants that the skill names. */
export const bySkill =
  (name: SkillName): May =>
  (actor, target) =>
    hasPermission(name, actor, target);

/** Allows members with this skill to do something themselves, whatever destination the action names. */
export const oneselfWith =
  (name: SkillName): May =>
  (actor, target) =>
    actor.id === target.id && hasPermission(name, actor, actor);

/** Changes the sender's own record. */
export const own =
  (change: (member: Participant, params: Params) => Participant): Rule['does'] =>
  (state, { sender, params }) =>
    changeActive(state, [sender.id], (member) => change(member, params));

export const everybody = (state: ConferenceState) => state.activeArea.participants.map(({ id }) => id);

/** Delivers the action in the sender's name. */
export function handOn(
  state: ConferenceState,
  { sender, targets }: Pick<Act, 'sender' | 'targets'>,
  action: DeliveredAction,
): Outcome {
  const signed = Object.assign({}, action, { params: { ...action.params, originId: sender.id } });
  return { state, deliver: targets.map((to) => ({ to, action: signed })) };
}

/** Shows a notice with the sender's name to the targets, but not to the sender. */
export function notify(
  state: ConferenceState,
  { sender, targets }: Pick<Act, 'sender' | 'targets'>,
  id: string,
): Outcome {
  const params = { id, textParams: { '${0}': sender.name || sender.id } };
  return handOn(
    state,
    { sender, targets: targets.filter((to) => to !== sender.id) },
    { name: 'notification', params },
  );
}

/** Tells the sender that the call doesn't take this. */
export const refuse = (
  state: ConferenceState,
  { id: to }: Party,
  action: ActionName,
  id?: string,
): Outcome => ({
  state,
  deliver: [{ to, action: { name: 'error', params: id === undefined ? { action } : { action, id } } }],
});
