import type { ConferenceState, Participant, ParticipantRole } from '../../../../src/protocol/conference.ts';
import type { Party } from '../../../../src/protocol/connection.ts';
import type { Delivery } from './delivery.ts';

/** Somebody who entered the call; they show up in its state with the action `join`. */
export interface Member extends Party {
  serviceId?: string;
  /** Of the client with which they entered, or last said that they are back. */
  place?: number;
  /** Opens the media rooms of this call, and no others, while the active area shows the member. */
  account: { username: string; password: string };
}

/** With what a member's devices begin. */
interface FirstMedia {
  isAudioMuted: boolean;
  isVideoMuted: boolean;
  videoCodecs: string[];
}

/** What the server alone knows of one person, from their first knock on. */
export interface Person {
  /** Id of the account, if they have one. */
  account?: string;
  /** The name under which they were let in. Who only lost the line stays admitted; who hangs up does not. */
  admittedAs?: string;
  /** Also when they have left since. */
  wasAdmitted?: boolean;
  /** While they are in the call. */
  member?: Member;
  /** Their shell asks the others for a recording. */
  isRequestingRecording?: boolean;
  /** As a moderator gave it: leaving and coming back doesn't undo that. */
  role?: ParticipantRole;
  /** They were taken out because their line stayed away. They may come back without asking. */
  wasDropped?: boolean;
  /** A moderator removed them: the link alone lets them in no more. */
  wasRemoved?: boolean;
  /** As they stood among the absent, while they wait at the door. */
  absent?: Participant;
  /** By these a guest is known again: their id, and an invitation that is theirs alone. */
  marks?: string[];
  /** When a member refused them at the door, within the last minute. */
  refusedAt?: number;
  /** The recording that they have agreed to. */
  agreedTo?: number;
  /** Kept for when they agree to be recorded. */
  firstMedia?: FirstMedia;
  /** Whom they allow to change their devices. */
  grants: Set<string>;
  /** Who asked them for a snapshot, and has not got it yet. */
  snapshotAskers: Set<string>;
  /** What ends with the process. */
  live: {
    /** When they count as gone, while they are out of reach. */
    deadline?: NodeJS.Timeout;
    /** What must reach them. */
    delivery?: Delivery;
  };
}

/** What a conference knows beside its state, and no client gets to see. */
export interface Memory {
  people: Map<string, Person>;
  /** The id of who opened each feature. */
  openers: Map<string, string>;
  /** Ids of the stored files that members opened to the call. */
  sharedFiles: Set<string>;
  /** Counts the recordings that were asked for. */
  recordings: number;
  /** The id of who edits the notes. */
  editor?: string;
}

export interface Conference {
  /** Its own id, too. */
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

/** They were let in, and have not hung up since. */
export const isAdmitted = ({ people }: Pick<Memory, 'people'>, id: string): boolean =>
  people.get(id)?.admittedAs !== undefined;

/** Through an open door one link brings as many guests as somebody likes. The rest have to ask. */
const MOST_UNASKED = 100;

export const isCrowded = ({ people }: Pick<Memory, 'people'>): boolean =>
  [...people.values()].filter(({ wasAdmitted }) => wasAdmitted).length >= MOST_UNASKED;
