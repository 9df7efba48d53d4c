import { mkdirSync } from 'node:fs';
import { join } from 'node:path';

import Database from 'libsql';

import type { AnnouncementRecord } from '../../src/protocol/announcements.ts';
import type { Party } from '../../src/protocol/connection.ts';
import type { CustomField } from '../../src/protocol/contacts.ts';
import type { ContentEntry } from '../../src/protocol/contentManagement.ts';
import type { FileRecord } from '../../src/protocol/files.ts';
import type { NotificationCategory } from '../../src/protocol/notifications.ts';
import type { StoredProblemReport } from '../../src/protocol/problemReports.ts';
import type { SsoInfo, UserRecord } from '../../src/protocol/user.ts';

export interface StoredUser extends UserRecord {
  password: string;
  teams: string[];
  inactiveSince?: number;
}

interface StoredTeam {
  _id: string;
  name: string;
  /** Ids of the optional features that the team may use. */
  features: string[];
}

/** Its `_id` is the digest of the token. */
export interface SignIn {
  _id: string;
  user: string;
  expires: number;
  /** When and where it began. */
  date: number;
  browser: string;
  os: string;
  /** The single sign-on that it came from. */
  provider?: SsoInfo;
}

/** One installation of the client. Its `_id` is the digest of the service token. */
interface ServiceIdentity {
  _id: string;
  number: string;
}

export interface StoredCall {
  _id: string;
  defaultInvitationID: string;
  owner: { _id: string; name: string; email: string };
  /** The service number the call was placed to. */
  calledServiceID?: string;
  /** Id of the signed-in user behind it. */
  calledUser?: string;
  title: string;
  description: string;
  tags: string[];
  createdAt: number;
  startedAt?: number;
  endedAt?: number;
  participants: Party[];
}

export interface StoredNotification {
  _id: string;
  /** Id of the recipient. */
  user: string;
  category: NotificationCategory;
  metadata: unknown;
  date: string;
  is_read: boolean;
  id?: string;
  title?: string;
  description?: string;
}

/** A text in its languages. Its `_id` is the name that clients ask for. */
interface StoredContent {
  _id: string;
  entries: ContentEntry[];
}

interface Fact {
  _id: string;
  value: string;
}

interface Collection<T extends { _id: string }> {
  get(id: string): T | undefined;
  all(): T[];
  /** Only fields that the collection was opened with can be asked for. */
  where(field: keyof T & string, value: string): T[];
  save(record: T): T;
  remove(id: string): void;
}

export type Records = ReturnType<typeof openRecords>;

/** The platform's memory: one SQLite file, a table a kind of record. What was saved survives a kill. */
export function openRecords(folder: string) {
  mkdirSync(folder, { recursive: true });
  const database = new Database(join(folder, 'platform.db'));
  database.exec('PRAGMA journal_mode = WAL');

  function collection<T extends { _id: string }>(name: string, ...keys: (keyof T & string)[]): Collection<T> {
    database.exec(`CREATE TABLE IF NOT EXISTS ${name} (id TEXT PRIMARY KEY, record TEXT NOT NULL)`);
    const byKey = new Map(
      keys.map((key) => {
        const field = `json_extract(record, '$.${key}')`;
        database.exec(`CREATE INDEX IF NOT EXISTS ${name}_${key} ON ${name} (${field})`);
        return [key, database.prepare(`SELECT record FROM ${name} WHERE ${field} = ? ORDER BY rowid`)];
      }),
    );
    const one = database.prepare(`SELECT record FROM ${name} WHERE id = ?`);
    const every = database.prepare(`SELECT record FROM ${name} ORDER BY rowid`);
    const write = database.prepare(
      `INSERT INTO ${name} VALUES (?, ?) ON CONFLICT (id) DO UPDATE SET record = excluded.record`,
    );
    const erase = database.prepare(`DELETE FROM ${name} WHERE id = ?`);
    const read = (row: unknown) => JSON.parse((row as { record: string }).record) as T;

    return {
      get(id) {
        const row = one.get(id);
        return row ? read(row) : undefined;
      },
      all: () => every.all().map(read),
      where: (field, value) => byKey.get(field)!.all(value).map(read),
      save(record) {
        write.run(record._id, JSON.stringify(record));
        return record;
      },
      remove(id) {
        erase.run(id);
      },
    };
  }

  return {
    users: collection<StoredUser>('users', 'email', 'password'),
    teams: collection<StoredTeam>('teams'),
    signIns: collection<SignIn>('signIns', 'user'),
    services: collection<ServiceIdentity>('services', 'number'),
    calls: collection<StoredCall>('calls'),
    files: collection<FileRecord>('files'),
    notifications: collection<StoredNotification>('notifications', 'user'),
    announcements: collection<AnnouncementRecord>('announcements'),
    customFields: collection<CustomField>('customFields'),
    contents: collection<StoredContent>('contents'),
    problemReports: collection<StoredProblemReport>('problemReports'),
    facts: collection<Fact>('facts'),
    /** Keeps all of it or, when it fails, nothing. */
    together: (work: () => void) => database.transaction(work)(),
    close: () => database.close(),
  };
}
