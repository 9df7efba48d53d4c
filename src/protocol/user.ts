import type { AvailabilityRecord } from './availability.ts';
import type { CustomValue } from './contacts.ts';

export const ROLES = ['admin', 'expert', 'technician', 'api-user'] as const;

export type Role = (typeof ROLES)[number];

/** The signed-in user as `GET /api/users/me` returns it. */
export interface UserRecord {
  _id: string;
  email: string;
  name: string;
  role: Role;
  hasAdminPrivileges?: boolean;
  team?: string;
  teams?: string[];
  language?: string;
  logins?: { token: string; browser: string; os: string; date: string }[];
  federated?: boolean;
  pushInfo?: { token?: string; pushToken?: string; pushType?: string }[];
  availability?: Partial<AvailabilityRecord>;
  customValues?: CustomValue[];
  encryptionKey?: string;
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
