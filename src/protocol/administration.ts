import type { TeamFeatures } from './features.ts';
import type { SsoIdentity } from './singleSignOn.ts';
import type { CustomValue, Role, UserRecord } from './user.ts';

/** A team as administrators see it. Fields of the server's own travel with it. */
export interface Team {
  _id: string;
  name: string;
  /** Ids of the members. */
  user: string[];
  /** Ids of the members with the role "api-user". */
  apiUsers?: string[];
  /**
   * The ids of all members, as the server told them. When they come back with a changed team, they show who was put in or
   * taken out: others may have joined or left meanwhile.
   */
  toldMembers?: string[];
  /** Kept by a directory. */
  federated?: boolean;
  allowHololens?: boolean;
  features?: FeatureSwitch[];
}

export interface FeatureSwitch {
  id: string;
  isEnabled: boolean;
}

/** A user's identity at a provider, with the texts that label its field. */
export interface OfferedIdentity extends SsoIdentity {
  ssoName?: string;
  ssoIdentifier?: string;
}

/** A user as administrators see them. */
export interface ListedUser {
  _id: string;
  name: string;
  email: string;
  role: Role;
  hasAdminPrivileges?: boolean;
  language?: string;
  /** Id of the main team. */
  team?: string;
  /** True: kept by a directory; false: no longer. */
  federated?: boolean;
  inactive?: boolean;
  inactiveSince?: string | number | null;
  /** In upper case: "MANUALLY". */
  inactiveReason?: string | null;
  customValues?: CustomValue[];
  sso?: OfferedIdentity[];
  logins?: UserRecord['logins'];
  /** When they signed in last. */
  lastLogin?: string;
}

/** What an editor sends, new or changed. */
export interface UserForm {
  _id?: string;
  name: string;
  email: string;
  role: string;
  hasAdminPrivileges: boolean;
  language: string;
  password?: string;
  generatePassword: boolean;
  registrationMail?: boolean;
  updateMail?: boolean;
  includeQRCode?: boolean;
  sso?: OfferedIdentity[];
  customValues?: CustomValue[];
  /** The main team. */
  team?: Team;
  teams?: Team[];
  inactiveSince: string | number | null;
  inactiveReason: string | null;
}

declare module './contract.ts' {
  interface Rest {
    'GET /api/teams': { answer: Team[] };
    'GET /api/teams/': { answer: Team[] };
    'POST /api/teams/': { body: Partial<Team>; answer: unknown };
    'GET /api/teams/:id': { answer: Team };
    /** Takes the record itself, or inside `team`. */
    'PUT /api/teams/:id': { body: Partial<Team> | { team: Team }; answer: unknown };
    'DELETE /api/teams/:id': { answer: unknown };
    'GET /api/users': { answer: ListedUser[] };
    'GET /api/users/': { answer: ListedUser[] };
    'POST /api/users/': { body: UserForm; answer: unknown };
    'PUT /api/users/:id': { body: { user: UserForm }; answer: unknown };
    'DELETE /api/users/:id': { answer: unknown };
    'DELETE /api/users/': { body: { users: ListedUser[] }; answer: unknown };
    /** Signs everybody out. */
    'DELETE /api/users/logins': { answer: unknown };
    /** The text of a code that signs this user in. */
    'GET /api/users/:id/qrcode': { answer: string };
    /** What a team could have; with an empty id, what a new one could. */
    'GET /api/features/optional/': { answer: TeamFeatures };
    'GET /api/features/optional/:team': { answer: TeamFeatures };
  }
}
