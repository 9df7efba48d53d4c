import type { Party } from '../../../src/protocol/connection.ts';
import type { Records } from '../../core/records.ts';

/** One user or one address. */
export interface StoredInvitation {
  inviteID: string;
  user?: string;
  email?: string;
}

/** When a scheduled call is, and who gets in how. The dates are milliseconds. */
interface Plan {
  startDate: number;
  targetEndDate: number;
  unlockDate: number;
  /** The invitations of all who take part, the owner among them. */
  invitations: StoredInvitation[];
  waitingArea: boolean;
  trainingCall: boolean;
  /** The time zone of the organizer. */
  timeZone?: string;
}

export type PlannedCall = StoredCall & { plan: Plan };

export interface StoredCall {
  _id: string;
  defaultInvitationID: string;
  owner: { _id: string; name: string; email: string };
  /** The invitation of the colleague who was told to look after the planned call in place of its owner. */
  deputy?: StoredInvitation;
  /** The teams of an owner whose account was deleted. */
  formerTeams?: string[];
  /** Earlier versions made the deputy the owner, and noted here whom the call belongs to. */
  awaitedOwner?: string;
  /** The service number the call was placed to. */
  calledServiceID?: string;
  /** Id of the signed-in user behind it. */
  calledUser?: string;
  /** The called client has got a new service password since. */
  isPasswordRenewed?: boolean;
  /**
   * The notes with which the call was made, or the text of its invitation. The notes that its members write are kept in
   * its record.
   */
  title: string;
  description: string;
  tags: string[];
  /** The machine that the call is about, as the caller sent it. */
  machine?: object;
  /** What another system sent along with the link to the call. */
  refdata?: unknown;
  plan?: Plan;
  /** The names of the pictures that its members uploaded. */
  snapshots?: string[];
  createdAt: number;
  /** Only a call that took place has it. */
  startedAt?: number;
  endedAt?: number;
  /** `user` is the id of their account, whose address may have changed since. */
  participants: (Party & { user?: string })[];
  /** Ids of the accounts that somebody has asked into the running call. */
  invited?: string[];
}

export const openCalls = (records: Records) => records.table<StoredCall>('calls', 'owner._id', 'deputy.user');
