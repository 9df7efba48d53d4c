import { setImmediate as nextTurn } from 'node:timers/promises';

import type { DirectoryStatus } from '../../../src/protocol/directory.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredTeam, StoredUser } from '../../core/records.ts';
import { MINUTE } from '../../core/time.ts';
import { createAccounts } from '../account/accounts.ts';
import { createTeams } from '../account/teams.ts';
import { duplicatesIn, readDirectory, type Entry } from './entries.ts';
import { nextRun, openLastRun, SETTINGS } from './table.ts';

/** Why the directory's people are deactivated, and how the log says it. */
const REASONS = { NOT_FOUND: 'not found', OTHER: 'entry incomplete' };

const MOST_LINES = 500;

/** Keeps the accounts of the directory's people as the directory says. */
export function createFederation({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const accounts = service(createAccounts);
  const teams = service(createTeams);
  const lastRun = openLastRun(records);
  let running: Promise<void> | undefined;
  let timer: NodeJS.Timeout | undefined;

  const federated = () => records.users.all().filter((user) => user.federated);
  function accountOf({ id, email, name }: Entry, ids: Set<string>) {
    // Accounts from before the first run are known by their address only, and the directory may enter somebody anew.
    const isSame = ({ federationID, name: known }: StoredUser) =>
      !federationID || (known === name && !ids.has(federationID));
    return (
      records.users.where('federationID', id).find((user) => user.federated) ??
      records.users.where('email', email).find((user) => user.federated && isSame(user))
    );
  }

  // Earlier versions knew a team by its name alone, so until now it has that of the directory.
  for (const team of records.teams.all()) {
    if (team.federated && !team.federationName) teams.save({ ...team, federationName: team.name });
  }

  function teamNamed(name: string, log: (line: string) => void): string {
    const isMeant = ({ federationName = '' }: StoredTeam) =>
      federationName.toLowerCase() === name.toLowerCase();
    const known = records.teams.all().find(isMeant) ?? teams.named(name);
    if (known?.federationName) return known._id;
    if (!known) log(`Team added: ${name}`);
    return teams.save({ ...(known ?? { name, federated: true }), federationName: name })._id;
  }

  async function deactivate(
    user: StoredUser,
    inactiveReason: keyof typeof REASONS,
    log: (line: string) => void,
  ) {
    const isNeeded = accounts.areLastAdmins([user]);
    if (!isNeeded) await accounts.save({ inactiveSince: Date.now(), inactiveReason }, user);
    const what = isNeeded ? 'Last administrator stays' : 'User deactivated';
    log(`${what}, ${REASONS[inactiveReason]}: ${user.name} (${user.email})`);
  }

  async function update(entry: Entry, before: StoredUser | undefined, log: (line: string) => void) {
    const { id, name, email, language } = entry;
    // The directory knows no administrators: they are appointed here.
    const role = before?.role === 'admin' ? before.role : entry.role;
    const own = [...new Set(entry.teams.map((team) => teamNamed(team, log)))];
    // Teams that the directory doesn't know are none of its business.
    const others = (before?.teams ?? []).filter((team) => !records.teams.get(team)?.federationName);
    // The first team is the main one, unless another was chosen here since.
    const isChosen = before?.teams[0] === own[0] || others.includes(before?.team ?? '');
    const wasLeftOut = Object.hasOwn(REASONS, before?.inactiveReason ?? '');
    const changes = {
      ...{ name, email, role, teams: [...own, ...others], federated: true, federationID: id },
      ...(!isChosen && { team: own[0] }),
      ...(!before && { language }),
      ...(wasLeftOut && { inactiveSince: undefined, inactiveReason: undefined }),
    };
    const isNew = Object.entries(changes).some(
      ([field, value]) => JSON.stringify(before?.[field as keyof StoredUser]) !== JSON.stringify(value),
    );
    if (!isNew) return;
    const user = await accounts.save(changes, before, { generatePassword: !before });
    log(`User ${before ? 'changed' : 'added'}: ${name} (${email})`);
    // The directory's own passwords stay there. At this stand-in its people sign in as the demo's do.
    const password = records.facts.get('demoPassword')?.value;
    if (!before && password) records.users.save({ ...user, password });
  }

  async function run() {
    const lines: string[] = [];
    const log = (line: string) => void lines.push(`${new Date().toISOString()} ${line}`);
    const entries = await readDirectory(records.folder);
    const ids = new Set(entries.map(({ id }) => id));
    const found = new Set(entries.map((entry) => accountOf(entry, ids)?._id));
    const duplicateMails = duplicatesIn([
      ...entries,
      ...records.users.all().filter((user) => !user.federated),
    ]);

    for (const { _id } of federated()) {
      const user = records.users.get(_id);
      if (!user || found.has(_id) || user.inactiveSince) continue;
      await deactivate(user, 'NOT_FOUND', log);
      // Calls get their turn between two people.
      await nextTurn();
    }
    const done = new Set<string>();
    for (const entry of entries) {
      const before = accountOf(entry, ids);
      const holders = records.users.where('email', entry.email);
      const isTaken = done.has(entry.email) || holders.some(({ _id }) => _id !== before?._id);
      if (entry.isIncomplete) {
        log(`Entry incomplete: ${entry.id}`);
        if (before && !before.inactiveSince) await deactivate(before, 'OTHER', log);
      } else if (isTaken) log(`Address is taken: ${entry.email} (${entry.id})`);
      else await update(entry, before, log);
      done.add(entry.email);
      await nextTurn();
    }

    log('Run ended');
    const earlier = lastRun.get('last')?.lastDBChangesLog.split('\n') ?? [];
    lastRun.save({
      _id: 'last',
      lastLDAPRequest: new Date().toISOString(),
      nextLDAPRequest: nextRun(),
      requestedUser: entries.length,
      requestedTeamNames: new Set(entries.flatMap((entry) => entry.teams)).size,
      duplicateMails,
      lastDBChangesLog: [...earlier, ...lines].slice(-MOST_LINES).join('\n'),
    });
  }

  /** One at a time: who asks meanwhile waits for the one that runs. */
  const start = () =>
    (running ??= run().finally(() => {
      running = undefined;
      schedule();
    }));

  function schedule() {
    clearTimeout(timer);
    const due = Date.parse(lastRun.get('last')?.nextLDAPRequest ?? '') - Date.now();
    const failed = (error: Error) => console.error('Directory:', error.message);
    timer = setTimeout(() => void start().catch(failed), Math.max(due || 0, MINUTE)).unref();
  }
  schedule();

  return {
    start,
    stop() {
      clearTimeout(timer);
      return running?.catch(() => {});
    },
    status(): DirectoryStatus {
      const { _id, ...last } = lastRun.get('last') ?? {
        _id: '',
        requestedUser: 0,
        requestedTeamNames: 0,
        duplicateMails: [],
        lastDBChangesLog: '',
      };
      return {
        ...SETTINGS,
        state: running ? 'RUNNING' : SETTINGS.state,
        ...last,
        federatedInactiveUser: federated()
          .filter((user) => user.inactiveSince)
          .map(({ name, email }) => `${name} (${email})`),
      };
    },
  };
}
