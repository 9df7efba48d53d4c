import type { StoredCallEntry } from './callRecords.ts';

/** How much the platform was in use at one moment. */
export interface UsageSample {
  date: string;
  /** The number of people in calls. */
  amountOfUsers: number;
  /** Running calls. */
  active: number;
  /** It stands for a missed call. */
  missed: boolean;
  amountOfMissed: number;
}

export interface UserUsage {
  _id: string;
  name: string;
  email: string;
  secondsConnected?: number;
  lastLogin?: string;
  numberOfLogins?: number;
}

/** A client that is connected now; a server may name one more than once. */
export interface ConnectedClient {
  serviceId: string | number;
  /** The address of the person who is signed in on the device. */
  emailId?: string;
}

/** A running call, by its id in the answer. */
export interface ActiveCall {
  participants?: { id?: string }[];
  start?: string;
}

declare module './contract.ts' {
  interface Rest {
    /** The oldest first. */
    'GET /api/usage/': { answer: { data: UsageSample[] } };
    'GET /api/users/list': { query: { userList: Set<string> }; answer: UserUsage[] };
    'GET /api/callControl/activeCalls': { answer: Record<string, ActiveCall> };
    /** The calls that these people, named by their e-mail addresses, took part in. */
    'GET /api/callControl/users': { query: { userList: Set<string> }; answer: StoredCallEntry[] };
    /** Ends a running call for everybody in it. */
    'DELETE /api/callControl/:callID': { answer: unknown };
    'GET /api/connection/activeConnections': { answer: ConnectedClient[] };
  }
}
