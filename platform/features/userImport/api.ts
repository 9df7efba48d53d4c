import { setImmediate as nextTurn } from 'node:timers/promises';

import type { ImportedTeam, ImportedUser } from '../../../src/protocol/userImport.ts';
import type { ApiFamily } from '../../core/api.ts';
import { readWhole } from '../../core/readWhole.ts';
import type { StoredUser } from '../../core/records.ts';
import { addressOf, administrator } from '../../core/request.ts';
import { createAccounts, isWithoutTeam } from '../account/accounts.ts';
import { createTeams } from '../account/teams.ts';
import { partsOf, readText } from '../files/multipart.ts';
import { refuse, rowsOf, type Row } from './table.ts';

const LARGEST_FILE = 10 * 1024 * 1024;
const MOST_USERS = 5000;

/** What else happens with each new account. */
interface Order {
  mail?: 'registration';
  includeQRCode: boolean;
}

function notSaved({ name, email, team: teamName }: Row, error: unknown): ImportedUser {
  console.error('User import:', error);
  return { status: 'rejected', reason: { user: { name, email, teamName }, errorCode: 'USER_NOT_SAVED' } };
}

/** Makes accounts from a file, row by row: a bad one stops no other. */
export const userImport: ApiFamily = (route, platform) => {
  const { records, service } = platform;
  const accounts = service(createAccounts);
  const teams = service(createTeams);

  /** `done` holds the addresses that the file has brought so far. */
  async function create(row: Row, { mail, includeQRCode }: Order, done: Set<string>): Promise<ImportedUser> {
    const { name, team: teamName } = row;
    const email = addressOf(row);
    const user = { name, email, teamName };
    const written = { name, role: row.role.toLowerCase(), language: row.language.toLowerCase() || 'en' };
    const isMeant = ({ isUntold, lastLogin, inactiveSince }: StoredUser) =>
      isUntold && !lastLogin && !inactiveSince && !done.has(email);
    const known = records.users.where('email', email).find(isMeant);
    const imported = typeof known?.isUntold === 'object' ? known.isUntold : {};
    // The file may have been corrected since it made the account. What an administrator has changed stays.
    const latest = (field: keyof typeof written) =>
      known && known[field] !== imported[field] ? known[field] : written[field];
    const person = { name: latest('name'), role: latest('role'), language: latest('language') };
    // Whose team was deleted needs one.
    const hasOwnTeams = known && known.teams.length > 0 && known.teams.join() !== imported.team;
    const faults = accounts.faultsOf({ ...person, email, team: teamName || known?.team }, known);
    if (faults.length > 0) {
      const errors = Object.fromEntries(faults.map(({ path, message }) => [path, { message }]));
      return { status: 'rejected', reason: { user, error: { errors } } };
    }
    const writtenTeam = () => {
      if (isWithoutTeam(person.role)) return undefined;
      return teamName ? (teams.named(teamName) ?? teams.save({ name: teamName }))._id : known?.team;
    };
    const team = hasOwnTeams ? imported.team : writtenTeam();
    done.add(email);
    await accounts.save(
      {
        ...person,
        email,
        ...(!hasOwnTeams && { team, teams: [] }),
        isUntold: { ...written, team },
      },
      known,
      // Accounts of programs get no mail.
      { generatePassword: true, ...(person.role !== 'api-user' && { mail, includeQRCode }) },
    );
    return { status: 'fulfilled', value: { user } };
  }

  route('POST /api/users/import', { largestBody: Infinity, work: 200 }, async (c) => {
    administrator(c, platform);
    const fields = new Map<string, string>();
    let file: Buffer | undefined;
    for await (const part of partsOf(c.req.raw)) {
      if (part.filename === undefined) fields.set(part.name, await readText(part.content));
      else file = await readWhole(part.content, LARGEST_FILE, () => refuse('FILE_TOO_LARGE'));
    }
    // A long upload may outlast the sign-in.
    administrator(c, platform);
    if (!file) throw refuse('FILE_MISSING');
    const rows = rowsOf(file);
    if (rows.length === 0) throw refuse('FILE_EMPTY');
    if (rows.length > MOST_USERS) throw refuse('TOO_MANY_USERS');

    const order: Order = {
      mail: fields.get('registrationMail') === 'true' ? 'registration' : undefined,
      includeQRCode: fields.get('includeQRCode') === 'true',
    };
    const users: ImportedUser[] = [];
    const done = new Set<string>();
    for (const row of rows) {
      users.push(await create(row, order, done).catch((error: unknown) => notSaved(row, error)));
      // Calls get their turn between two rows.
      await nextTurn();
    }
    const touched = new Set(
      users.flatMap(
        ({ status, value }) => (status === 'fulfilled' && value?.user.teamName?.toLowerCase()) || [],
      ),
    );
    const found = [...touched].flatMap((name): ImportedTeam[] => {
      const team = teams.named(name);
      return team ? [{ team: { name: team.name } }] : [];
    });
    return { users, teams: found };
  });
};
