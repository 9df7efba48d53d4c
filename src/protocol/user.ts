import type { AvailabilityRecord } from './availability.ts';
import type { SsoIdentity } from './singleSignOn.ts';

export const ROLES = ['admin', 'expert', 'technician', 'api-user'] as const;

export type Role = (typeof ROLES)[number];

/** What somebody can do, by the id of the custom field. */
export interface CustomValue {
  id: string;
  value: string[];
}

/** The signed-in user as `GET /api/users/me` returns it. */
export interface UserRecord {
  _id: string;
  email: string;
  name: string;
  role: Role;
  hasAdminPrivileges?: boolean;
  /** Their own team: its features are theirs. */
  team?: string;
  /** All their teams: who is in them can reach them. */
  teams?: string[];
  language?: string;
  logins?: { token: string; browser: string; os: string; date: string }[];
  federated?: boolean;
  /** Their identities at the providers of single sign-on. */
  sso?: SsoIdentity[];
  pushInfo?: { token?: string; pushToken?: string; pushType?: string }[];
  availability?: Partial<AvailabilityRecord>;
  customValues?: CustomValue[];
  encryptionKey?: string;
}

/** Where push messages reach a phone. */
export interface PushInfo {
  pushToken: string;
  pushType: string;
  device: string;
}

export interface TeamRecord {
  _id: string;
  name: string;
  user: { _id: string; name: string; email: string }[];
}

/** How a single sign-on came about, as the sign-in check reports it. */
export interface SsoInfo {
  type: string;
  name: string;
  logoutURL?: string;
}

export interface SsoProvider {
  name: string;
  type: string;
  readableName: string;
}

export interface Credentials {
  email: string;
  password: string;
}

export interface ActiveProviders {
  ssos: SsoProvider[];
  onlySSO?: boolean;
  cordovaPrompt?: boolean;
}

/** What people may change about themselves. */
export interface ProfileChange {
  _id?: string;
  name: string;
  language: string;
  oldPassword?: string;
  newPassword?: string;
}

declare module './contract.ts' {
  interface FromServer {
    /** The receiver's own account was changed. Servers may leave it out. */
    'account:updated': void;
  }
  interface ToWidgets {
    token: { token: string | null; serviceToken: string };
    'auth:reset': void;
    'communication:updateuser': { user: Partial<UserRecord> };
  }
  interface Rest {
    'POST /auth/local': { body: Credentials; answer: { token: string } };
    'GET /auth/local/checkLogin': { answer: { token?: string; ssoInfo?: SsoInfo } };
    'POST /auth/local/logout': { body: { email?: string; pushInfo?: PushInfo }; answer: unknown };
    'POST /auth/local/reset': { body: { email: string }; answer: unknown };
    'GET /auth/local/reset/:token': { answer: unknown };
    'POST /auth/local/qrcodelogin': { body: { qrl: string }; answer: { token: string } };
    'GET /api/sso/active': { answer: ActiveProviders };
    /** The way to a provider of single sign-on: the phone apps come with an address, browsers with a form. */
    'GET /auth/:type/:name/login': { answer: Document };
    'POST /auth/:type/:name/login': { answer: Document };
    'GET /auth/:type/:name/logout/idp': { answer: Document };
    'GET /api/users/me': { answer: UserRecord };
    'PUT /api/users/me': { body: ProfileChange; answer: unknown };
    'PUT /api/users/me/availability': { body: Partial<AvailabilityRecord>; answer: UserRecord };
    'GET /api/users/me/teams': { answer: TeamRecord[] };
    /** The text of a code that signs another device in. */
    'GET /api/users/me/qrcode': { answer: string };
    /** Ends all of the user's sign-ins; with the slash, the one that is named. */
    'DELETE /api/users/:id/logins': { answer: unknown };
    'DELETE /api/users/:id/logins/': { body: { token: string }; answer: unknown };
    /** Answers with the picture of a text as a data address. */
    'POST /api/qrcode': { body: { data: string; options: { width: number } }; answer: string };
  }
}
