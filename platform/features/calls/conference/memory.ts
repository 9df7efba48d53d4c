import type { Participant, ParticipantRole } from '../../../../src/protocol/conference.ts';

/** With what a member's devices begin. */
interface FirstMedia {
  isAudioMuted: boolean;
  isVideoMuted: boolean;
  videoCodecs: string[];
}

/** What the server alone remembers of one member. */
interface Remembered {
  /** Id of the account, if they have one. */
  account?: string;
  /** As a moderator gave it: leaving and coming back doesn't undo that. */
  role?: ParticipantRole;
  /** The server gave up waiting for them: only so may they come back without a word at the door. */
  wasDropped?: boolean;
  /** A moderator removed them: the link alone lets them in no more. */
  wasRemoved?: boolean;
  /** As they stood among the absent, while they wait at the door. */
  absent?: Participant;
  /** The recording that they have agreed to. */
  agreedTo?: number;
  /** Kept for when they agree to be recorded. */
  firstMedia?: FirstMedia;
  /** Whom they allow to change their devices. */
  grants: Set<string>;
  /** Who asked them for a snapshot, and has not got it yet. */
  snapshotAskers: Set<string>;
}

/** Somebody who asked to be let in. */
interface Guest {
  /** By these they are known again: their id, and an invitation that is theirs alone. */
  marks: string[];
  refusedAt?: number;
}

/** What a conference knows beside its state, and no client gets to see. */
export interface Memory {
  members: Map<string, Remembered>;
  /** Who waits, or was refused within the last minute, by id. */
  guests: Map<string, Guest>;
  /** The id of who opened each feature. */
  openers: Map<string, string>;
  /** Ids of the stored files that members opened to the call. */
  sharedFiles: Set<string>;
  /** Counts the recordings that were asked for. */
  recordings: number;
  /** The id of who edits the notes. */
  editor?: string;
}

export const newMemory = (): Memory => ({
  members: new Map(),
  guests: new Map(),
  openers: new Map(),
  sharedFiles: new Set(),
  recordings: 0,
});

export function about({ members }: Memory, id: string): Remembered {
  const remembered = members.get(id) ?? { grants: new Set(), snapshotAskers: new Set() };
  members.set(id, remembered);
  return remembered;
}
