import { readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { isEmailAddress } from '../../../src/shared/patterns/addresses.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import { addressOf } from '../../core/request.ts';

export const DIRECTORY_FILE = 'directory.json';

/** Somebody as the directory knows them. */
export interface Entry {
  id: string;
  name: string;
  email: string;
  role: 'expert' | 'technician';
  language: string;
  /** The names of the teams. The first is the main one. */
  teams: string[];
  /** Something that an account needs is missing. */
  isIncomplete: boolean;
}

const LONGEST = 100;

function entryOf(value: unknown): Entry {
  const fields = fieldsOf(value);
  const names = Array.isArray(fields.teams) ? fields.teams.map((name) => textOf(name, LONGEST).trim()) : [];
  const entry = {
    id: textOf(fields.id, LONGEST).trim(),
    name: textOf(fields.name, LONGEST).trim(),
    email: addressOf(fields),
    role: fields.role === 'expert' ? ('expert' as const) : ('technician' as const),
    language: textOf(fields.language) || 'en',
    teams: [...new Set(names.filter(Boolean))],
  };
  const isIncomplete = !entry.name || !isEmailAddress(entry.email) || entry.teams.length === 0;
  return { ...entry, isIncomplete };
}

/** Rejects with words for the administrator. */
export async function readDirectory(folder: string): Promise<Entry[]> {
  const file = join(folder, DIRECTORY_FILE);
  const text = await readFile(file, 'utf8').catch(() => {
    throw new Error(`The directory's file can't be read: ${file}`);
  });
  let users: unknown;
  try {
    users = fieldsOf(JSON.parse(text)).users;
  } catch {
    // The next check refuses this, like any file without the list.
  }
  if (!Array.isArray(users)) throw new Error(`The directory's file holds no list "users": ${file}`);
  return users.map(entryOf).filter(({ id }) => id);
}

/** The addresses that come more than once. */
export function duplicatesIn(entries: Pick<Entry, 'email'>[]): string[] {
  const known = new Set<string>();
  const twice = entries.filter(({ email }) => email && known.size === known.add(email).size);
  return [...new Set(twice.map(({ email }) => email))];
}
