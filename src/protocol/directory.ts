/** How the directory's users and teams come to the server, and how it last went. */
export interface DirectoryStatus {
  /** "DISABLED" when it is switched off. */
  state: string;
  enabled: boolean;
  useSSL: boolean;
  userPWchange: boolean;
  overwriteFederatedUser: boolean;
  createDuplicatedMailUser: boolean;
  /** Skills that are set from the directory. */
  skillList?: string[];
  skillTeams?: boolean;
  /** Days until somebody deactivated is removed; -1 for never. */
  daysToRemoveInactiveUser_NotFound: number;
  daysToRemoveInactiveUser_Other: number;
  lastLDAPRequest?: string;
  nextLDAPRequest?: string;
  requestedUser: number;
  requestedTeamNames: number;
  federatedInactiveUser: string[];
  duplicateMails: string[];
  lastDBChangesLog: string;
}

declare module './contract.ts' {
  interface Rest {
    'GET /api/ldap/': { answer: DirectoryStatus | { error: string } };
    /** Runs at once. */
    'GET /api/ldap/start': { answer: DirectoryStatus | { error: string } };
  }
}
