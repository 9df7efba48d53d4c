import { randomUUID } from 'node:crypto';

import type { SsoIdentity } from '../../../src/protocol/singleSignOn.ts';
import { ROLES, type CustomValue } from '../../../src/protocol/user.ts';
import { events } from '../../../src/shared/events.ts';
import { LANGUAGES } from '../../../src/shared/texts/texts.ts';
import { hashDrawnPassword, newToken } from '../../core/people/secrets.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { DAY } from '../../core/time.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { writeMail } from '../content/render.ts';
import { createQrCodes, pictureOf } from './qrCodes.ts';

/** What somebody else decides about an account. What isn't named stays as it is. */
export interface AccountChanges {
  name?: string;
  email?: string;
  role?: string;
  language?: string;
  hasAdminPrivileges?: boolean;
  /** Id of the main team. An account that gets one becomes a member of it. */
  team?: string;
  teams?: string[];
  /** What `hashPassword` makes of it. */
  password?: string;
  federated?: boolean;
  inactiveSince?: number;
  inactiveReason?: string;
  sso?: SsoIdentity[];
  customValues?: CustomValue[];
  isUntold?: StoredUser['isUntold'];
}

interface Order {
  /** Makes a password in place of one that somebody typed. */
  generatePassword?: boolean;
  /** Tells the person of it. */
  mail?: 'registration' | 'account_update';
  /** Whether the mail has the picture of a code that signs the person in. */
  includeQRCode?: boolean;
  /** The digest of a token whose sign-in goes on. */
  kept?: string;
}

export interface Fault {
  /** Name of the field. */
  path: string;
  message: string;
}

const LONGEST_NAME = 100;

/** A mail is read later than a screen. */
const CODE_LIFETIME = 3 * DAY;

const SUBJECTS = { registration: 'Your account', account_update: 'Your account has changed' };

/** Random, and as varied as the rule for passwords asks. */
export const newPassword = () => `${newToken().slice(0, 12)}-aA1!`;

/** Administrators and the accounts of programs have no main team, and get no mails. */
export const isWithoutTeam = (role: string | undefined) => role === 'admin' || role === 'api-user';

/** What people can do comes with their main team: the one that they have, as long as they are in it, else the first. */
function inTeams(user: StoredUser, teams: string[]): StoredUser {
  const main = teams.find((id) => id === user.team) ?? teams[0];
  return { ...user, teams: [...new Set(teams)], team: isWithoutTeam(user.role) ? undefined : main };
}

/** Adds, changes and deletes accounts, for all features that do so. */
export function createAccounts({
  address,
  mails,
  presence,
  records,
  signIns,
  service,
}: Pick<Platform, 'address' | 'mails' | 'presence' | 'records' | 'signIns' | 'service'>) {
  const { users } = records;
  const conferences = service(createConferences);
  const qrCodes = service(createQrCodes);
  const news = events<Record<'created' | 'deactivated' | 'reactivated' | 'deleted', StoredUser>>();

  /** Calls know their members by their e-mail address, so a person in a call gets the new address when they leave it. */
  const isInCall = ({ email }: StoredUser) => conferences.withMember(email).length > 0;

  const isActiveAdmin = ({ role, inactiveSince }: StoredUser) => role === 'admin' && !inactiveSince;

  /** Whether nobody would be left who can let the others in. */
  function areLastAdmins(ending: StoredUser[]) {
    const ids = new Set(ending.map(({ _id }) => _id));
    return (
      ending.some(isActiveAdmin) && !users.all().some((user) => !ids.has(user._id) && isActiveAdmin(user))
    );
  }

  /** Ends all sign-ins, or those that `ends` picks. A device could come back with a code that it fetched before. */
  function signOut(user: StoredUser, ends: (signIn: string) => boolean = () => true) {
    qrCodes.revoke(user._id);
    for (const { _id } of signIns.of(user)) if (ends(_id)) signIns.endByDigest(_id);
  }

  const keep = (user: StoredUser) => presence.accountChanged(users.save(user));

  // Earlier versions left people without a main team whom an administrator had put into another.
  for (const user of users.all()) if (!user.team && user.teams[0]) users.save(inTeams(user, user.teams));

  async function write(
    { _id, name, email }: StoredUser,
    title: NonNullable<Order['mail']>,
    password = 'the one that you were given',
    withCode = false,
  ) {
    const { text, isHtml } = writeMail(records, title, { name, email, link: address(), password });
    const code = withCode
      ? `\n<p>Or scan this code with the app:</p>\n<img alt="Sign-in code" width="240" src="${pictureOf(qrCodes.issue(_id, CODE_LIFETIME))}">`
      : '';
    await mails.send({ to: email, subject: SUBJECTS[title], text: text + code, isHtml });
  }

  /**
   * Saves what `faultsOf` has found in order. Only the mail takes time, so in between nobody else can take the address or
   * delete the team.
   */
  async function save(
    { password, ...changes }: AccountChanges,
    stored?: StoredUser,
    { generatePassword, mail, includeQRCode, kept }: Order = {},
  ): Promise<StoredUser> {
    const drawn = generatePassword ? newPassword() : undefined;
    const hashed = drawn ? hashDrawnPassword(drawn) : password;
    const changed = {
      _id: randomUUID() as string,
      created: new Date().toISOString(),
      teams: [] as string[],
      language: 'en',
      password: '',
      ...stored,
      ...changes,
      ...(hashed && { password: hashed }),
      ...(password && { isUntold: undefined }),
    } as StoredUser;
    const next = inTeams(changed, changes.team ? [...changed.teams, changes.team] : changed.teams);
    const email = changes.email ?? stored?.comingEmail ?? next.email;
    const isAwaited = stored && email !== stored.email && !hashed && !next.inactiveSince && isInCall(stored);
    next.email = isAwaited ? stored.email : email;
    next.comingEmail = isAwaited ? email : undefined;
    next.name = next.name.trim().slice(0, LONGEST_NAME);
    const { isUntold } = next;
    // While the mail is on its way, a second import must not draw another password.
    if (mail) next.isUntold = undefined;
    users.save(next);
    if (!stored) news.send('created', next);
    // Told before the sign-out takes them out of a call: by then it has its next owner.
    else if (Boolean(next.inactiveSince) !== Boolean(stored.inactiveSince))
      news.send(next.inactiveSince ? 'deactivated' : 'reactivated', next);
    if (stored && (hashed || next.inactiveSince)) signOut(stored, (id) => id !== kept);
    presence.accountChanged(next);
    if (!mail) return next;
    await write({ ...next, email }, mail, drawn, includeQRCode).catch((error: unknown) => {
      // The account is saved all the same.
      console.error('Mail:', error);
      users.change(next._id, { isUntold });
    });
    return next;
  }

  async function takeComingEmail(id: string) {
    const user = users.get(id);
    if (!user?.comingEmail || isInCall(user)) return;
    const isTaken = users.where('email', user.comingEmail).length > 0;
    await save(isTaken ? { email: user.email } : {}, user);
  }
  const takeComingEmails = (some: StoredUser[]) =>
    // While the news of somebody's leaving is told, they still count as a member.
    queueMicrotask(() => {
      for (const { _id } of some) takeComingEmail(_id).catch(console.error);
    });
  conferences.onMember((_, { id }, isThere) => {
    if (!isThere) takeComingEmails(users.where('email', id));
  });
  takeComingEmails(users.all());

  return {
    /** What is wrong with the account as it would be after these changes. */
    faultsOf(changes: AccountChanges, before?: StoredUser): Fault[] {
      const { name, email = '', role, language, team }: AccountChanges = { ...before, ...changes };
      const holders = [...users.where('email', email), ...users.where('comingEmail', email)];
      const isTaken = holders.some(({ _id }) => _id !== before?._id);
      const checks: [boolean, Fault][] = [
        [!name?.trim(), { path: 'name', message: 'NAMEREQUIRED' }],
        [!/^[^\s@]+@[^\s@]+$/.test(email), { path: 'email', message: 'EMAILINVALID' }],
        [isTaken, { path: 'email', message: 'EMAILINUSE' }],
        [!ROLES.some((known) => known === role), { path: 'role', message: 'ROLEREQUIRED' }],
        [!LANGUAGES.some(({ code }) => code === language), { path: 'language', message: 'LANGUAGEREQUIRED' }],
        [!isWithoutTeam(role) && !team, { path: 'team', message: 'TEAMREQUIRED' }],
      ];
      return checks.flatMap(([isWrong, fault]) => (isWrong ? [fault] : []));
    },
    save,
    join(user: StoredUser, team: string) {
      keep(inTeams(user, [...user.teams, team]));
    },
    leave(user: StoredUser, team: string) {
      const others = user.teams.filter((id) => id !== team);
      keep(inTeams(user, others));
    },
    remove(user: StoredUser) {
      records.together(() => {
        users.remove(user._id);
        news.send('deleted', user);
        signOut(user);
      });
    },
    areLastAdmins,
    signOut,
    /** Tells of every account that was made, deactivated, reactivated or deleted. */
    on: news.on,
  };
}
