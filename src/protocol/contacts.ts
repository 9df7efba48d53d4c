import type { AvailabilityRecord } from './availability.ts';
import type { CustomValue, Role } from './user.ts';

export interface OnlineStatus {
  /** Has a live connection to the server. */
  online: boolean;
  /** Can be reached by a push message on a phone. */
  hasPush: boolean;
  activeInApp: boolean;
  isForwardingCalls: boolean;
  /** It is a working day, and working time. */
  isPresent: boolean;
  isAway: boolean;
  /**
   * Where a call leads: to a colleague, to the person, or to the answer that the caller gets. Not every server says it.
   */
  way?: 'forward' | 'present' | 'USERABSENCE' | 'USERNOTPRESENT';
}

export interface ContactRecord {
  _id: string;
  name: string;
  email: string;
  role: Role;
  onlineStatus?: OnlineStatus;
  availability?: Partial<AvailabilityRecord>;
  customValues?: CustomValue[];
}

/** Contacts by initial letter or by team, in the order to show them. */
export type ContactGroups = Record<string, ContactRecord[]>;

export type ContactGrouping = 'alphabetical' | 'team';

export interface ContactTeam {
  _id: string;
  name: string;
  user: ContactRecord[];
}

/** A list that is ready to show: a heading stands before each letter or team. */
export type ContactListRow = { rowHeader: string } | ContactRecord;

export interface ContactSearch {
  search?: string;
  /** Where to look, such as "name, email". */
  field?: string;
  limit?: number;
}

export interface AvailabilityChange {
  /** The id of the user. */
  user: string;
  availability: Partial<AvailabilityRecord>;
  /** What it makes of their reach, from servers that say it. */
  onlineStatus?: OnlineStatus;
}

declare module './contract.ts' {
  interface FromServer {
    /** Spelled as the server spells it. */
    'availabilty:updated': AvailabilityChange | undefined;
  }

  interface Rest {
    'GET /api/users/me/contacts': { answer: ContactRecord[] };
    /** The same route, asked for groups. */
    'GET /api/users/me/contacts?groupBy=:groupBy': { groupBy: ContactGrouping; answer: ContactGroups };
    /** The same list, when it is asked with a search. */
    'GET /api/users/me/contacts/': { query?: ContactSearch; answer: ContactRecord[] };
    /** The same list by teams, which some servers answer as rows. */
    'GET /api/users/me/contacts?groupBy=team&sortBy=team': { answer: (ContactTeam | ContactListRow)[] };
    'GET /api/users/me/contacts?sortBy=alphabet': { answer: ContactListRow[] };
    'GET /api/users/me/contacts/metadata': { answer: { count: number } };
  }
}
