import type { TeamRecord } from './user.ts';

/** The record of a call that took place. Dates are ISO 8601 texts; old records may lack nearly anything. */
export interface StoredCallEntry {
  _id: string;
  callID: string;
  title?: string;
  short_description?: string;
  long_description?: string;
  location?: string;
  tags?: string[];
  /** Its problem is solved. */
  completed?: boolean;
  /** It is shared with at least one team. */
  knowledgebase?: boolean;
  /** The person who started the call: the user in answers, the id in what a client writes. */
  owner?: { _id: string; email?: string } | string | null;
  /** The team or the teams that it is shared with, by id. */
  team?: string | string[] | null;
  participants?: { id?: string; name?: string }[];
  chatMessages?: { date: string; from: string; chatMessage: string }[];
  hasAttachments?: boolean;
  startDate?: string | null;
  endDate?: string | null;
  /** Milliseconds between the two in which nobody was in the call. Only some servers tell it. */
  emptyTime?: number;
  lastEditor?: string;
  /** Sent back with an edit: a record that was changed since is read again first. */
  lastEditDate?: string;
}

/** In characters, for what is edited in the history. */
export const CALL_TEXT_LIMITS = { title: 20, short_description: 50, location: 50, long_description: 1024 };

export const MOST_CALLS_IN_A_PDF = 15;

export const STATUS_FILTERS = { ALL: 'Show all', SOLVED: 'Solved', UNSOLVED: 'Not solved' } as const;

export const KNOWLEDGEBASE_FILTERS = {
  ALL: 'Show all',
  SHARED: 'Show knowledgebase only',
  MINE: 'Show mine only',
} as const;

/** An empty value filters nothing. The dates are the midnights that begin their days. */
export type CallQuery = Record<
  'dateFrom' | 'dateTo' | 'knowledgebase' | 'participant' | 'searchText' | 'status' | 'team',
  string
>;

export interface CallEditLock {
  /** Whether the record exists. */
  exists: boolean;
  /** The e-mail address of the person who holds the lock. */
  editor: string | null;
}

/** Takes the lock, gives it back, or refreshes it. */
export type CallEditRequest = { isEditing: boolean } | { isNewEditDate: true };

declare module './contract.ts' {
  interface Rest {
    /** The oldest first, as in every list of calls. */
    'GET /api/callControl': { answer: StoredCallEntry[] };
    'GET /api/callControl/filteredCalls': { query: CallQuery; answer: StoredCallEntry[] };
    'GET /api/callControl/team': { answer: Pick<TeamRecord, '_id' | 'name'>[] };
    'GET /api/callControl/:callID': { answer: StoredCallEntry };
    'POST /api/callControl/:callID': { body: StoredCallEntry; answer: unknown };
    'DELETE /api/callControl/deleteCall/:callID': { answer: unknown };
    'GET /api/callControl/:callID/edit': { answer: CallEditLock };
    'POST /api/callControl/:callID/edit': { body: CallEditRequest; answer: unknown };
    /** The exports are opened as links: the cookie `token` tells who asks. */
    'GET /api/callControl/:callID/export/pdf': { answer: Blob };
    'GET /api/callControl/:callID/export/csv': { answer: Blob };
    'GET /api/callControl/export/csv': { query: Partial<CallQuery>; answer: Blob };
    /** `calls` is a JSON list of call ids. */
    'GET /api/callControl/export/pdf': { query: Partial<CallQuery> & { calls: string }; answer: Blob };
  }
}
