import type { Party } from '../../../src/protocol/connection.ts';
import type { Records } from '../../core/records.ts';

export interface StoredCall {
  _id: string;
  defaultInvitationID: string;
  owner: { _id: string; name: string; email: string };
  /** The service number the call was placed to. */
  calledServiceID?: string;
  /** Id of the signed-in user behind it. */
  calledUser?: string;
  /** The called client has got a new service password since. */
  isPasswordRenewed?: boolean;
  title: string;
  description: string;
  tags: string[];
  /** The machine that the call is about, as the caller sent it. */
  machine?: object;
  /** What another system sent along with the link to the call. */
  refdata?: unknown;
  createdAt: number;
  startedAt?: number;
  endedAt?: number;
  participants: Party[];
}

export const openCalls = (records: Records) => records.table<StoredCall>('calls');
