import { randomUUID } from 'node:crypto';

import type { SsoIdentity } from '../../../src/protocol/singleSignOn.ts';
import { ROLES, type CustomValue } from '../../../src/protocol/user.ts';
import { events } from '../../../src/shared/events.ts';
import { isValidPassword } from '../../../src/shared/passwordRule.ts';
import { LANGUAGES } from '../../../src/shared/texts.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { hashPassword, newToken } from '../../core/secrets.ts';
import { createQrCodes } from './qrCodes.ts';

/** What somebody else decides about an account. What isn't named stays as it is. */
export interface AccountChanges {
  name?: string;
  email?: string;
  role?: string;
  language?: string;
  hasAdminPrivileges?: boolean;
  /** Id of the main team. Whoever gets one joins it. */
  team?: string;
  /** In clear; the rule for passwords applies. */
  password?: string;
  federated?: boolean;
  inactiveSince?: number;
  inactiveReason?: string;
  sso?: SsoIdentity[];
  customValues?: CustomValue[];
}

export interface Fault {
  /** Name of the field. */
  path: string;
  message: string;
}

const LONGEST_NAME = 100;

/** Random, and as varied as the rule for passwords asks. */
export const newPassword = () => `${newToken().slice(0, 12)}-aA1!`;

/** They administer or connect a program: no main team, and no mails. */
export const isWithoutTeam = (role: string | undefined) => role === 'admin' || role === 'api-user';

/** The accounts of all people, for whoever adds, changes or ends some. */
export function createAccounts({
  records,
  signIns,
  service,
}: Pick<Platform, 'records' | 'signIns' | 'service'>) {
  const { users, teams } = records;
  const qrCodes = service(createQrCodes);
  const news = events<{ created: StoredUser; deleted: StoredUser }>();

  const isActiveAdmin = ({ role, inactiveSince }: StoredUser) => role === 'admin' && !inactiveSince;

  /** Somebody must be left who can let the others in. */
  const isLastAdmin = (user: StoredUser) =>
    isActiveAdmin(user) && !users.all().some((other) => other._id !== user._id && isActiveAdmin(other));

  /** On all devices, but for the sign-in that is kept. A code that was fetched before is worthless, too. */
  function signOut(user: StoredUser, kept?: string) {
    qrCodes.revoke(user._id);
    for (const { _id } of signIns.of(user)) if (_id !== kept) signIns.end(_id);
  }

  return {
    /** What keeps the account from being saved as it would be then. */
    faultsOf(changes: AccountChanges, before?: StoredUser): Fault[] {
      const { name, email = '', role, language, team }: AccountChanges = { ...before, ...changes };
      const isTaken = users.where('email', email).some(({ _id }) => _id !== before?._id);
      const checks: [boolean, Fault][] = [
        [!name?.trim(), { path: 'name', message: 'NAMEREQUIRED' }],
        [!/^[^\s@]+@[^\s@]+$/.test(email), { path: 'email', message: 'EMAILINVALID' }],
        [isTaken, { path: 'email', message: 'EMAILINUSE' }],
        [!ROLES.some((known) => known === role), { path: 'role', message: 'ROLEREQUIRED' }],
        [!LANGUAGES.some(({ code }) => code === language), { path: 'language', message: 'LANGUAGEREQUIRED' }],
        [!isWithoutTeam(role) && !team, { path: 'team', message: 'TEAMREQUIRED' }],
        [
          changes.password === undefined ? !before : !isValidPassword(changes.password),
          { path: 'password', message: 'PASSWORDINVALID' },
        ],
      ];
      return checks.flatMap(([isWrong, fault]) => (isWrong ? [fault] : []));
    },
    /** Saves what `faultsOf` has found in order. `kept` is the digest of a token whose sign-in goes on. */
    async save(
      { password, ...changes }: AccountChanges,
      before?: StoredUser,
      kept?: string,
    ): Promise<StoredUser> {
      const hashed = password === undefined ? before?.password : await hashPassword(password);
      // Somebody else may have changed it while the password was prepared.
      const stored = before && users.get(before._id);
      const next = {
        _id: randomUUID() as string,
        created: new Date().toISOString(),
        teams: [],
        language: 'en',
        ...stored,
        ...changes,
        password: hashed ?? '',
      } as StoredUser;
      next.name = next.name.trim().slice(0, LONGEST_NAME);
      if (isWithoutTeam(next.role)) next.team = undefined;
      if (next.team && teams.get(next.team)) next.teams = [...new Set([...next.teams, next.team])];
      users.save(next);
      if (!stored) news.send('created', next);
      else if (password !== undefined || next.inactiveSince || next.email !== stored.email) {
        signOut(stored, next.inactiveSince ? undefined : kept);
      }
      return next;
    },
    remove(user: StoredUser) {
      signOut(user);
      users.remove(user._id);
      news.send('deleted', user);
    },
    isLastAdmin,
    signOut,
    /** Tells of every account that was made or deleted. */
    on: news.on,
  };
}
