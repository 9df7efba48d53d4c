import type { ConferenceState } from '../../../../src/protocol/conference.ts';
import { standingIn, type Place } from '../../../../src/shared/rules/standing.ts';
import type { Sender } from '../../../core/people/presence.ts';
import type { StoredCall } from '../table.ts';
import { isAdmitted, type Memory } from './memory.ts';

/** The ids by which a person is known. */
export type Identity = Pick<Sender, 'id' | 'serviceId'> & { user?: { _id: string } };

/** What connects a person with a call in which they haven't been. */
type Tie =
  | 'owner'
  /** Their service number was called. */
  | 'called'
  /** An expert has named them when they began the call, or entered it by its number. */
  | 'invited'
  /** They have an account, so the link alone lets them in. */
  | 'colleague'
  | 'stranger';

export type Standing =
  | Exclude<Place, 'outside'>
  | Tie
  /** They were let in, and their screen is loading. */
  | 'entering'
  /** A moderator removed them from the call. */
  | 'removed'
  /** They asked to come in, and a member refused. */
  | 'refused';

type KnownCall = Pick<StoredCall, 'owner' | 'calledServiceID' | 'invited'>;
type Areas = Pick<ConferenceState, 'activeArea' | 'waitingArea' | 'absentArea'>;

interface Facts {
  call: KnownCall;
  state: Areas;
  memory: Pick<Memory, 'people'>;
}

/** An account keeps its id when its address changes. */
export const isOwner = ({ owner }: KnownCall, { user }: Identity) => user?._id === owner._id;

export function tieOf(call: KnownCall, person: Identity): Tie {
  if (isOwner(call, person)) return 'owner';
  if (person.serviceId && person.serviceId === call.calledServiceID) return 'called';
  if (!person.user) return 'stranger';
  return call.invited?.includes(person.user._id) ? 'invited' : 'colleague';
}

/** The id under which a call knows somebody whose address may have changed since. */
function knownAs({ people }: Pick<Memory, 'people'>, { id, user }: Identity): string {
  if (!user || people.get(id)?.wasAdmitted) return id;
  return [...people].find(([, { account }]) => account === user._id)?.[0] ?? id;
}

/**
 * How a person stands to a running call. Ringing, calls by number and questions to come in all decide by this answer.
 */
export function standingOf({ call, state, memory }: Facts, person: Identity): Standing {
  const id = knownAs(memory, person);
  const place = standingIn(state, id);
  if (place === 'present' || place === 'cutOff') return place;
  // The server gave up waiting for them, and they may still come back.
  if (isAdmitted(memory, person.id)) return place === 'left' ? 'cutOff' : 'entering';
  if (place === 'waiting' || place === 'rung') return place;
  if (memory.people.get(id)?.wasRemoved) return 'removed';
  if (place === 'left') return place;
  if (memory.people.get(id)?.refusedAt !== undefined) return 'refused';
  return tieOf(call, person);
}

const BELONGING: Standing[] = ['present', 'cutOff', 'entering', 'rung', 'left', 'owner', 'called', 'invited'];

/** Whether this person belongs to a call. Unless they have left it, a call to one of its members leads them into it. */
export const belongs = (standing?: Standing): boolean =>
  standing !== undefined && BELONGING.includes(standing);
