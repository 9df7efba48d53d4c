/*
 * Lists, saves and deletes accounts for administrators, signs everybody out and issues QR codes. A
 * submitted form goes through `changesIn`, which brings it into the stored form, and then `save`,
 * which checks it against the current records before it hands it to the `accounts` service.
 * Refusals come in two ways: a thrown exception, or an `Instead` around a ready answer with a
 * reason or a list of faults. Whatever ends an account, deactivation included, has to pass
 * `checkEnd` first.
 */
import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import type { ListedUser } from '../../../src/protocol/administration.ts';
import { isValidPassword } from '../../../src/shared/rules/passwordRule.ts';
import { Instead, type ApiFamily } from '../../core/api.ts';
import { digest, hashPassword } from '../../core/people/secrets.ts';
import type { SignIn, StoredUser } from '../../core/records.ts';
import { addressOf, administrator, conflict, dateOf, invalidBody, tokenOf } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { createAccounts, isWithoutTeam, type AccountChanges } from './accounts.ts';
import { createQrCodes } from './qrCodes.ts';
import { loginFor } from './users.ts';

const USER = {
  name: 'text',
  email: 'text',
  role: 'text',
  hasAdminPrivileges: 'flag',
  language: 'text',
  password: 'text',
  generatePassword: 'flag',
  registrationMail: 'flag',
  updateMail: 'flag',
  includeQRCode: 'flag',
  sso: [{ ssoID: 'text', value: 'text' }],
  customValues: [{ id: 'text', value: ['text'] }],
  team: { _id: 'text' },
  inactiveSince: 'text',
  inactiveReason: 'text',
} as const;

type UserForm = Shaped<typeof USER>;

/** In bytes. Whoever deletes users sends the whole record of each, and may delete thousands at once. */
const LARGEST_DELETION = 32 * 1024 * 1024;

/** What was sent, in the form that accounts are kept in. */
function changesIn(form: UserForm, before?: StoredUser): AccountChanges {
  // The default covers only a role that is left out. One sent as null stays null and becomes an
  // empty text below.
  const { role = before?.role } = form;
  const since = dateOf(form.inactiveSince);
  // The stored moment is a number in ms, hence the parsing. With no date in the form both branches
  // below leave `inactiveSince` unset, which makes the account active again.
  const now = { inactiveSince: since && Date.parse(since), inactiveReason: form.inactiveReason ?? undefined };
  // Clients send the moment and a reason of their own whenever they save somebody inactive.
  const { inactiveSince, inactiveReason } = since && before?.inactiveSince ? before : now;
  // For somebody inactive since Monday whose form says Tuesday, Monday and the stored reason win.
  // Without a date in the form, the reason is dropped together with the moment.
  const changes: AccountChanges = {
    name: form.name ?? '',
    email: addressOf(form),
    role: role ?? '',
    language: form.language ?? before?.language ?? 'en',
    hasAdminPrivileges: form.hasAdminPrivileges === true,
    inactiveSince: inactiveSince || undefined,
    inactiveReason: since && inactiveReason,
  };
  // The key is left out for a role that has no team, so a team sent along with such a role has no
  // effect.
  if (!isWithoutTeam(changes.role)) changes.team = form.team?._id ?? undefined;
  if (form.sso) {
    // Pairs that lack the ID or the value are dropped. A form without the list leaves the key
    // unset, which differs from an empty list.
    changes.sso = form.sso.flatMap(({ ssoID, value }) => (ssoID && value ? [{ ssoID, value }] : []));
  }
  if (form.customValues) {
    changes.customValues = form.customValues.flatMap(({ id, value }) =>
      id && value?.length ? [{ id, value }] : [],
    );
  }
  return changes;
}

export const userAdministration: ApiFamily = (route, platform) => {
  const { records } = platform;
  const { users, teams } = records;
  const accounts = platform.service(createAccounts);
  const qrCodes = platform.service(createQrCodes);

  // The exception carries its own response, so the client receives the JSON reason instead of a
  // plain error text.
  function known(id: string): StoredUser {
    const user = users.get(id);
    if (user) return user;
    const res = Response.json({ reason: 'USER_NOT_IN_SYSTEM' }, { status: 404 });
    throw new HTTPException(404, { res });
  }

  /** Refuses to end the account of the person who asks, or the last one who could let others in. */
  function checkEnd(ending: StoredUser[], asker: StoredUser) {
    // This check comes first: a sole administrator who deletes their own account hears
    // `OwnAccount`, not `LastAdministrator`.
    if (ending.some(({ _id }) => _id === asker._id)) throw conflict('OwnAccount');
    if (accounts.areLastAdmins(ending)) throw conflict('LastAdministrator');
  }

  // Creates an account when `id` is undefined and changes an existing one otherwise. The order
  // matters: hash first, then read the records and check, then write.
  async function save(c: Context, form: UserForm, asker: StoredUser, id?: string) {
    const generatePassword = form.generatePassword === true;
    // A request to generate a password wins over a typed one, which is then ignored.
    const typed = (!generatePassword && form.password) || '';
    // It takes long enough for somebody else to change an account or a team, so all that is checked comes after it.
    const password = isValidPassword(typed) ? await hashPassword(typed) : undefined;
    const before = id === undefined ? undefined : known(id);
    // The `password` key appears only when there is a new hash, so a form with an empty password
    // field brings no password change.
    const changes = { ...changesIn(form, before), ...(password && { password }) };
    if (changes.team && !teams.get(changes.team)) {
      return new Instead(c.json({ reason: 'TEAM_NOT_IN_SYSTEM' }, 409));
    }
    const faults = accounts.faultsOf(changes, before);
    // Two cases are faults: something was typed but breaks the password rule, or a new account has
    // neither a password nor the wish to generate one. An existing account with nothing typed
    // passes.
    if (!password && (typed || (!before && !generatePassword)))
      faults.push({ path: 'password', message: 'PASSWORDINVALID' });
    if (faults.length > 0) {
      // The faults are keyed by their path, so a form can show each beside its field. Of two
      // faults with the same path, the later one remains.
      return new Instead(
        c.json({ errors: Object.fromEntries(faults.map((fault) => [fault.path, fault])) }, 422),
      );
    }
    // Only the step from active to inactive counts as an end. Saving somebody who is already
    // inactive skips this check.
    if (before && changes.inactiveSince && !before.inactiveSince) checkEnd([before], asker);
    // Taking the admin role from the last administrator would lock everybody out just as a
    // deletion would, but `checkEnd` doesn't see it, since the account goes on.
    if (before && changes.role !== 'admin' && accounts.areLastAdmins([before]))
      throw conflict('LastAdministrator');
    const isTold = before ? form.updateMail : form.registrationMail;
    // `kept` is the digest of the asker's own token, the same value by which `loginFor` recognises
    // their own sign-in.
    await accounts.save(changes, before, {
      generatePassword,
      mail: isTold ? (before ? 'account_update' : 'registration') : undefined,
      includeQRCode: form.includeQRCode === true,
      kept: digest(tokenOf(c)),
    });
    return {};
  }

  route('GET /api/users', (c) => {
    administrator(c, platform);
    const login = loginFor(tokenOf(c));
    const now = Date.now();
    // The sign-ins are grouped once, so each user needs a single lookup below instead of a search
    // through the whole table. Each group is in the reverse of the table's order, without expired
    // entries.
    const logins = new Map<string, SignIn[]>();
    for (const signIn of records.signIns.all().toReversed()) {
      if (signIn.expires <= now) continue;
      logins.set(signIn.user, [...(logins.get(signIn.user) ?? []), signIn]);
    }
    return users.all().map((user): ListedUser => {
      const { _id, name, role, hasAdminPrivileges, language, team, federated } = user;
      // An address that is still to come is shown in place of the present one.
      const email = user.comingEmail ?? user.email;
      const { inactiveSince, inactiveReason, customValues, sso, lastLogin } = user;
      return {
        ...{ _id, name, email, role, hasAdminPrivileges, language, team, federated },
        ...{ inactiveReason, customValues, sso, lastLogin },
        inactiveSince: inactiveSince && new Date(inactiveSince).toISOString(),
        logins: (logins.get(_id) ?? []).map(login),
      };
    });
  });

  route('POST /api/users/', { who: administrator, body: USER }, (c, { user: asker, body }) =>
    save(c, body, asker),
  );

  route('PUT /api/users/:id', { who: administrator, body: { user: USER } }, (c, { user: asker, body }) => {
    if (!body.user) throw invalidBody();
    return save(c, body.user, asker, c.req.param('id'));
  });

  // Stands before the route with `:id`, whose pattern matches `logins` too. The loop makes no
  // exception for the administrator who asks.
  route('DELETE /api/users/logins', (c) => {
    administrator(c, platform);
    for (const user of users.all()) accounts.signOut(user);
  });

  route('DELETE /api/users/:id', (c) => {
    const asker = administrator(c, platform);
    const user = known(c.req.param('id'));
    checkEnd([user], asker);
    accounts.remove(user);
  });

  route(
    'DELETE /api/users/',
    { who: administrator, body: { users: [{ _id: 'text' }] }, largestBody: LARGEST_DELETION },
    (_, { user: asker, body: { users: named } }) => {
      if (!named) throw invalidBody();
      // Accounts that somebody else has deleted meanwhile are left out.
      const ended = [...new Set(named.map(({ _id }) => _id))].flatMap((id) => users.get(id ?? '') ?? []);
      // The check sees the whole list at once: two administrators who are the last ones would each
      // pass alone, but not together. It runs before the first removal, so a refusal leaves every
      // account in place.
      checkEnd(ended, asker);
      records.together(() => {
        for (const user of ended) accounts.remove(user);
      });
    },
  );

  route('GET /api/users/:id/qrcode', (c) => {
    administrator(c, platform);
    // An unknown ID ends here with a 404, before the record is changed.
    const { _id } = known(c.req.param('id'));
    // This code lets them in, so they count as told.
    users.change(_id, { isUntold: undefined });
    return qrCodes.issue(_id);
  });
};
