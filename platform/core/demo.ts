import { addDemoContacts } from '../features/contacts/demoContacts.ts';
import { addDemoTexts } from '../features/content/demoTexts.ts';
import { addDemoAnnouncements, addDemoNotifications } from '../features/notifications/demoNews.ts';
import type { Records, StoredUser } from './records.ts';
import { hashPassword, isPassword } from './secrets.ts';

const SERVICE_CENTER = 'service-center';
const FIELD_SERVICE = 'field-service';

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
export const BLOCKED_ACCOUNT = 'blocked@example.com';

/** What later versions add to the demo becomes a further step: each runs once a data folder. */
const STEPS: Record<string, (records: Records, password: string) => void> = {
  accounts(records, password) {
    records.teams.save({ _id: SERVICE_CENTER, name: 'Service center', features: [] });
    records.teams.save({ _id: FIELD_SERVICE, name: 'Field service', features: [] });
    for (const [id, account] of Object.entries(ACCOUNTS)) saveAccount(records, id, account, password);
  },
  singleSignOn(records, password) {
    const account: Account = { name: 'Cora Company', role: 'expert', team: SERVICE_CENTER, federated: true };
    saveAccount(records, 'company', account, password);
  },
  notifications: addDemoNotifications,
  announcements: addDemoAnnouncements,
  texts: addDemoTexts,
  helpSystem({ teams }) {
    for (const team of teams.all()) teams.save({ ...team, features: [...team.features, 'HELP_SYSTEM'] });
  },
  contacts: (records, password) => addDemoContacts(records, password, [SERVICE_CENTER, FIELD_SERVICE]),
};

function saveAccount(records: Records, id: string, account: Account, password: string) {
  const { team = FIELD_SERVICE } = account;
  const email = `${id}@example.com`;
  records.users.save({ ...account, _id: id, email, language: 'en', team, teams: [team], password });
}

/** Accounts and content to try things with. Accounts that still have the demo password follow the setting. */
export async function prepareDemo(records: Records, demoPassword: string) {
  const known = records.facts.get('demoPassword')?.value;
  const password =
    known && (await isPassword(demoPassword, known)) ? known : await hashPassword(demoPassword);
  if (known && known !== password) {
    for (const user of records.users.where('password', known)) records.users.save({ ...user, password });
  }
  records.facts.save({ _id: 'demoPassword', value: password });

  for (const [name, run] of Object.entries(STEPS)) {
    if (records.facts.get(`demo:${name}`)) continue;
    records.together(() => {
      run(records, password);
      records.facts.save({ _id: `demo:${name}`, value: 'done' });
    });
  }
}
