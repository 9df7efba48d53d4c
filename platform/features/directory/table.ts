import type { DirectoryStatus } from '../../../src/protocol/directory.ts';
import type { Records } from '../../core/records.ts';
import { dateIn, HOUR } from '../../core/time.ts';

/** What is kept of the last run; the rest is set for good. */
export interface LastRun {
  _id: 'last';
  lastLDAPRequest: string;
  nextLDAPRequest: string;
  requestedUser: number;
  requestedTeamNames: number;
  duplicateMails: string[];
  lastDBChangesLog: string;
}

export const openLastRun = (records: Records) => records.table<LastRun>('directory');

/** When the next run is due. */
export const nextRun = () => dateIn(HOUR);

export const SETTINGS = {
  state: 'IDLE',
  enabled: true,
  useSSL: false,
  userPWchange: false,
  overwriteFederatedUser: true,
  createDuplicatedMailUser: false,
  skillList: [],
  daysToRemoveInactiveUser_NotFound: -1,
  daysToRemoveInactiveUser_Other: -1,
} satisfies Partial<DirectoryStatus>;
