import type { ConferenceState, Participant, ParticipantRole } from '../../../../src/protocol/conference.ts';
import type { Party } from '../../../../src/protocol/connection.ts';
import type { Delivery } from './delivery.ts';

/** Somebody who entered the call; they show up in its state with the action `join`. */
export interface Member extends Party {
  serviceId?: string;
  /** The number of the client with which they entered, or last said that they are back. */
  place?: number;
  /** Opens the media rooms of this call, and no others, while the active area shows the member. */
  account: { username: string; password: string };
}

/** How a member's devices are set when they come in. */
interface FirstMedia {
  isAudioMuted: boolean;
  isVideoMuted: boolean;
  videoCodecs: string[];
}

/** What the server alone knows of one person, from their first knock on. */
export interface Person {
  /** Id of the account, if they have one. */
  account?: string;
  /** The name under which they were let in. It stays when only their line is lost, and goes when they hang up. */
  admittedAs?: string;
  /** They were let in once, and may have left since. */
  wasAdmitted?: boolean;
  /** Set while they are in the call. */
  member?: Member;
  /** Their shell asks the others for a recording. */
  isRequestingRecording?: boolean;
  /** The role that a moderator gave them. Leaving and coming back doesn't undo it. */
  role?: ParticipantRole;
  /** They were taken out because their line stayed away. They may come back without asking. */
  wasDropped?: boolean;
  /** A moderator removed them: the link alone lets them in no more. */
  wasRemoved?: boolean;
  /** Their entry in the absent area, kept while they wait to be let in again. */
  absent?: Participant;
  /** By these a guest is known again: their id, and an invitation that is theirs alone. */
  marks?: string[];
  /** When a member refused them at the door, within the last minute. */
  refusedAt?: number;
  /** The recording that they have agreed to. */
  agreedTo?: number;
  /** How their devices begin. This is kept for when they have agreed to be recorded. */
  firstMedia?: FirstMedia;
  /** The ids of the members who may change their devices. */
  grants: Set<string>;
  /** The ids of the members who asked them for a snapshot, and have not got it yet. */
  snapshotAskers: Set<string>;
  /** What isn't written down, and so ends with the process. */
  live: {
    /** Runs while they are out of reach. At its end they are taken out. */
    deadline?: NodeJS.Timeout;
    /** The messages that must reach them, also after a lost line. */
    delivery?: Delivery;
  };
}

/** What a conference knows beside its state, and no client gets to see. */
export interface Memory {
  people: Map<string, Person>;
  /** For each open feature, the id of the member who opened it. */
  openers: Map<string, string>;
  /** Ids of the stored files that members opened to the call. */
  sharedFiles: Set<string>;
  /** Counts the recordings that were asked for. */
  recordings: number;
  /** The id of the member who edits the notes. */
  editor?: string;
}

export interface Conference {
  /** The id of the call, and of this conference. */
  callID: string;
  state: ConferenceState;
  version: number;
  memory: Memory;
}

export const newMemory = (): Memory => ({
  people: new Map(),
  openers: new Map(),
  sharedFiles: new Set(),
  recordings: 0,
});

export function about({ people }: Pick<Memory, 'people'>, id: string): Person {
  const person = people.get(id) ?? { grants: new Set(), snapshotAskers: new Set(), live: {} };
  people.set(id, person);
  return person;
}

export const memberOf = ({ memory }: Conference, id: string): Member | undefined =>
  memory.people.get(id)?.member;

export const membersOf = ({ memory }: Conference): Member[] =>
  Array.from(memory.people.values(), ({ member }) => member).filter((member) => member !== undefined);

/** Whether they were let in, and have not hung up since. */
export const isAdmitted = ({ people }: Pick<Memory, 'people'>, id: string): boolean =>
  people.get(id)?.admittedAs !== undefined;

/**
 * While everybody is let in without asking, one link could bring any number of guests. Beyond this many they have to
 * ask.
 */
const MOST_UNASKED = 100;

export const isCrowded = ({ people }: Pick<Memory, 'people'>): boolean =>
  [...people.values()].filter(({ wasAdmitted }) => wasAdmitted).length >= MOST_UNASKED;
