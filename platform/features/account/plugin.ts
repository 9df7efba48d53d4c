import type { Plugin } from '../../core/plugin.ts';
import { auth } from './auth.ts';
import { addDemoAccounts, addDemoCompanyAccount } from './demo.ts';
import { features } from './features.ts';
import { passwordReset } from './passwordReset.ts';
import { profile } from './profile.ts';
import { qrCodes } from './qrCodes.ts';
import { teams } from './teams.ts';
import { users } from './users.ts';

export default {
  api: [auth, passwordReset, qrCodes, profile, users, features, teams],
  demo: { accounts: addDemoAccounts, singleSignOn: addDemoCompanyAccount },
} satisfies Plugin;
