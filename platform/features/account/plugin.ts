/*
 * Gathers the account routes and their demo data into one plugin: the routes as a list, the demo
 * functions each under the name of what they prepare. `satisfies` checks the shape but keeps the
 * precise type.
 */
import type { Plugin } from '../../core/plugin.ts';
import { auth } from './auth.ts';
import { addDemoAccounts, addDemoAdministration, addDemoCompanyAccount } from './demo.ts';
import { features } from './features.ts';
import { passwordReset } from './passwordReset.ts';
import { profile } from './profile.ts';
import { qrCodes } from './qrCodes.ts';
import { teams } from './teams.ts';
import { userAdministration } from './userAdministration.ts';
import { users } from './users.ts';

export default {
  api: [auth, passwordReset, qrCodes, profile, users, features, teams, userAdministration],
  demo: {
    accounts: addDemoAccounts,
    singleSignOn: addDemoCompanyAccount,
    administration: addDemoAdministration,
  },
} satisfies Plugin;
