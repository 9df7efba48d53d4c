/*
 * Fills the records with demo teams and accounts, and switches features on for those teams.
 * `addDemoAccounts` has to run before the administration and the features are added, because those
 * steps look up stored teams and people and silently pass over whatever they don't find.
 */
import type { Records, StoredUser } from '../../core/records.ts';
import { DAY } from '../../core/time.ts';
import { ADMINISTRATION } from './features.ts';

export const SERVICE_CENTER = 'service-center';
export const FIELD_SERVICE = 'field-service';

type Account = Pick<StoredUser, 'name' | 'role'> & Partial<StoredUser>;

const ACCOUNTS: Record<string, Account> = {
  admin: { name: 'Ada Admin', role: 'admin', team: SERVICE_CENTER },
  expert: { name: 'Erik Expert', role: 'expert', team: SERVICE_CENTER },
  technician: { name: 'Tara Technician', role: 'technician', team: FIELD_SERVICE },
  lead: { name: 'Lea Lead', role: 'expert', team: SERVICE_CENTER, hasAdminPrivileges: true },
  api: { name: 'Api User', role: 'api-user', team: SERVICE_CENTER },
  blocked: { name: 'Bob Blocked', role: 'technician', team: FIELD_SERVICE },
  inactive: { name: 'Ina Inactive', role: 'technician', team: FIELD_SERVICE, inactiveSince: 1 },
};

export const ACCOUNTS_TO_TRY = ['admin@example.com', 'expert@example.com', 'technician@example.com'];
/**
 * `createSignInAttempts` blocks this address for an hour when it is created, so it must match the
 * `blocked` entry in `ACCOUNTS`.
 */
export const BLOCKED_ACCOUNT = 'blocked@example.com';

function saveAccount(records: Records, id: string, account: Account, password: string) {
  const { team = FIELD_SERVICE } = account;
  const email = `${id}@example.com`;
  // The key from `ACCOUNTS` is the id as well as the start of the e-mail. `password` is stored as
  // given, so it has to come hashed already.
  records.users.save({ ...account, _id: id, email, language: 'en', team, teams: [team], password });
}

export function addDemoAccounts(records: Records, password: string) {
  records.teams.save({ _id: SERVICE_CENTER, name: 'Service center', features: [] });
  records.teams.save({ _id: FIELD_SERVICE, name: 'Field service', features: [] });
  for (const [id, account] of Object.entries(ACCOUNTS)) saveAccount(records, id, account, password);
}

export function addDemoCompanyAccount(records: Records, password: string) {
  // The single sign-on page accepts only `federated` accounts, and the profile lets them change
  // neither name nor password.
  const account: Account = { name: 'Cora Company', role: 'expert', team: SERVICE_CENTER, federated: true };
  saveAccount(records, 'company', account, password);
}

export function enableForDemoTeams(
  { teams }: Records,
  feature: string,
  ids = [SERVICE_CENTER, FIELD_SERVICE],
) {
  for (const id of ids) {
    const team = teams.get(id);
    // The set keeps a feature from being listed twice: adding SSO to a team that has it changes
    // nothing.
    if (team) teams.save({ ...team, features: [...new Set([...team.features, feature])] });
  }
}

/** Administrators belong to no team of their own, and the teams have everything to administer. */
export function addDemoAdministration(records: Records) {
  const { users } = records;
  for (const feature of ADMINISTRATION) enableForDemoTeams(records, feature);
  const admin = users.get('admin');
  if (admin) users.save({ ...admin, team: undefined });
  const inactive = users.get('inactive');
  // Replaces the 1 from `ACCOUNTS`, which as a date would lie at the start of 1970.
  const inactiveSince = Date.now() - 30 * DAY;
  if (inactive) users.save({ ...inactive, inactiveSince, inactiveReason: 'MANUALLY' });
}
