import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import type { Records } from '../../core/records.ts';
import { SERVICE_CENTER } from '../account/demo.ts';
import { DIRECTORY_FILE } from './entries.ts';
import { nextRun, openLastRun } from './table.ts';

/** Two of them joined after the last run, and one address stands there twice. */
const USERS = [
  {
    id: 'c.company',
    name: 'Cora Company',
    email: 'company@example.com',
    role: 'expert',
    teams: ['Service center'],
  },
  {
    id: 'd.directory',
    name: 'Dora Directory',
    email: 'dora@example.com',
    role: 'technician',
    teams: ['Assembly'],
  },
  { id: 'e.entry', name: 'Emil Entry', email: 'emil@example.com', role: 'expert', teams: ['Assembly'] },
  { id: 'e.entry2', name: 'Emil Entry', email: 'emil@example.com', role: 'expert', teams: ['Assembly'] },
];

export function addDemoDirectory(records: Records) {
  const file = join(records.folder, DIRECTORY_FILE);
  if (!existsSync(file)) writeFileSync(file, `${JSON.stringify({ users: USERS }, null, 2)}\n`);
  // The last run has brought Cora there, so the next one may take her out.
  const team = records.teams.get(SERVICE_CENTER);
  if (team) records.teams.save({ ...team, federationName: team.name });
  const now = new Date().toISOString();
  openLastRun(records).save({
    _id: 'last',
    lastLDAPRequest: now,
    nextLDAPRequest: nextRun(),
    requestedUser: 1,
    requestedTeamNames: 1,
    duplicateMails: [],
    lastDBChangesLog: `${now} User added: Cora Company (company@example.com)\n${now} Run ended`,
  });
}
