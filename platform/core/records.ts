import { mkdirSync } from 'node:fs';
import { join } from 'node:path';

import Database from 'libsql';

import type { NotificationCategory } from '../../src/protocol/notifications.ts';
import type { SsoInfo, UserRecord } from '../../src/protocol/user.ts';
import { createReserve } from './reserve.ts';
import { isNoSpace, tellNoSpace } from './space.ts';
import { HOUR } from './time.ts';

export interface StoredUser extends UserRecord {
  password: string;
  teams: string[];
  /** The phones that get push messages for them, each until its sign-in ends. Earlier versions didn't note that one. */
  pushInfo?: { pushToken: string; pushType: string; signIn?: string }[];
  /** The new address of a user who is in a call; it replaces `email` when the call is over. */
  comingEmail?: string;
  inactiveSince?: number;
  /** Their id in the directory that manages them. */
  federationID?: string;
  inactiveReason?: string;
  /** When the account was made; older ones don't know. */
  created?: string;
  /**
   * An import has made the account from this, and its owner hasn't been told of it or of its password. Earlier versions
   * noted only that it is so.
   */
  isUntold?: Partial<Record<'name' | 'role' | 'language' | 'team', string>> | true;
  /** When they signed in last, and how often so far. */
  lastLogin?: string;
  numberOfLogins?: number;
}

/** Its members are the users whose `teams` name it. */
export interface StoredTeam {
  _id: string;
  name: string;
  /** Ids of the optional features that the team may use. */
  features: string[];
  allowHololens?: boolean;
  /** Kept by a directory. */
  federated?: boolean;
  /** The team's name in the directory; `name` may have been changed since. */
  federationName?: string;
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
  /** Who is signed in at the client; empty for a guest, and not set before the client has come. */
  user?: string;
  expires?: number;
  /** Added to what the service token yields, so that the password becomes another one. */
  shift?: number;
  /** Passwords that were replaced, and until when each still holds. */
  former?: { shift: number; until: number }[];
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

interface Fact {
  _id: string;
  value: string;
}

/** A field, or one within it: `metadata.callID`. */
type Key<T> = (keyof T & string) | `${keyof T & string}.${string}`;

export interface Table<T extends { _id: string }> {
  get(id: string): T | undefined;
  all(): T[];
  /** Only fields that the table was opened with can be asked for. */
  where(field: Key<T>, value: string): T[];
  count(field: Key<T>, value: string): number;
  /** The last `limit` of them before the last `offset`, without reading the others. */
  latest(field: Key<T>, value: string, limit: number, offset?: number): T[];
  /** `limit` records with the one of this id in the middle, or the latest when there is none of this id. */
  around(field: Key<T>, value: string, id: string, limit: number): T[];
  save(record: T): T;
  /** Changes these fields of the stored record. A record that was removed meanwhile isn't made again. */
  change(id: string, fields: Partial<T>): T | undefined;
  remove(id: string): void;
  /** Removes the records whose `field` is before `time`. */
  removeUntil(field: Key<T>, time: number): void;
  /** Removes all records but the latest `count`. */
  keepLatest(count: number): void;
}

export type Records = ReturnType<typeof openRecords>;

/** The field that names to whom a user's calls are forwarded. */
export const FORWARDING = 'availability.absence.calls_forward_to';

/** The platform's memory: one SQLite file, a table a kind of record. What was saved survives a kill. */
export function openRecords(folder: string) {
  mkdirSync(folder, { recursive: true });
  const database = new Database(join(folder, 'platform.db'));
  database.exec('PRAGMA journal_mode = WAL');
  // Waiting for the disk at every write would hold up all calls. A power cut costs the last writes, never the file.
  database.exec('PRAGMA synchronous = NORMAL');

  let isTogether = false;
  const reserve = createReserve(folder, database);
  reserve.fill();
  const refilling = setInterval(reserve.fill, HOUR).unref();

  /** Opens the reserve after a write has failed on a full disk. Returns whether the write may succeed now. */
  function makeRoom(error: unknown): boolean {
    if (!isNoSpace(error)) return false;
    const hasRoom = reserve.open();
    if (!hasRoom) tellNoSpace();
    return hasRoom;
  }

  function run(statement: Database.Statement, ...values: unknown[]) {
    if (isTogether) return statement.run(...values);
    try {
      statement.run(...values);
    } catch (error) {
      if (!makeRoom(error)) throw error;
      statement.run(...values);
    }
  }

  function table<T extends { _id: string }>(name: string, ...keys: Key<T>[]): Table<T> {
    database.exec(`CREATE TABLE IF NOT EXISTS ${name} (id TEXT PRIMARY KEY, record TEXT NOT NULL)`);
    const byKey = new Map(
      keys.map((key) => {
        const field = `json_extract(record, '$.${key}')`;
        database.exec(`CREATE INDEX IF NOT EXISTS ${name}_${key.replaceAll('.', '_')} ON ${name} (${field})`);
        const fitting = `FROM ${name} WHERE ${field} = ?`;
        const questions = {
          all: database.prepare(`SELECT record ${fitting} ORDER BY rowid`),
          count: database.prepare(`SELECT count(*) AS count ${fitting}`),
          before: database.prepare(
            `SELECT record ${fitting} AND rowid < (SELECT rowid FROM ${name} WHERE id = ?) ORDER BY rowid DESC LIMIT ?`,
          ),
          from: database.prepare(
            `SELECT record ${fitting} AND rowid >= (SELECT rowid FROM ${name} WHERE id = ?) ORDER BY rowid LIMIT ?`,
          ),
          latest: database.prepare(`SELECT record ${fitting} ORDER BY rowid DESC LIMIT ? OFFSET ?`),
          clear: database.prepare(`DELETE FROM ${name} WHERE ${field} <= ?`),
        };
        return [key, questions];
      }),
    );
    const one = database.prepare(`SELECT record FROM ${name} WHERE id = ?`);
    const every = database.prepare(`SELECT record FROM ${name} ORDER BY rowid`);
    const write = database.prepare(
      `INSERT INTO ${name} VALUES (?, ?) ON CONFLICT (id) DO UPDATE SET record = excluded.record`,
    );
    const erase = database.prepare(`DELETE FROM ${name} WHERE id = ?`);
    const trim = database.prepare(
      `DELETE FROM ${name} WHERE rowid IN (SELECT rowid FROM ${name} ORDER BY rowid DESC LIMIT -1 OFFSET ?)`,
    );
    const read = (row: unknown) => JSON.parse((row as { record: string }).record) as T;

    function get(id: string): T | undefined {
      const row = one.get(id);
      return row ? read(row) : undefined;
    }

    function save(record: T): T {
      run(write, record._id, JSON.stringify(record));
      return record;
    }

    const latest: Table<T>['latest'] = (field, value, limit, offset = 0) =>
      byKey.get(field)!.latest.all(value, limit, offset).map(read).toReversed();

    return {
      get,
      latest,
      around(field, value, id, limit) {
        const { before, from } = byKey.get(field)!;
        const earlier = before
          .all(value, id, Math.floor(limit / 2))
          .map(read)
          .toReversed();
        const later = from.all(value, id, limit - earlier.length).map(read);
        return later[0]?._id === id ? [...earlier, ...later] : latest(field, value, limit);
      },
      all: () => every.all().map(read),
      where: (field, value) => byKey.get(field)!.all.all(value).map(read),
      count: (field, value) => (byKey.get(field)!.count.get(value) as { count: number }).count,
      save,
      change(id, fields) {
        const record = get(id);
        return record && save({ ...record, ...fields });
      },
      remove: (id) => run(erase, id),
      removeUntil: (field, time) => run(byKey.get(field)!.clear, time),
      keepLatest: (count) => run(trim, count),
    };
  }

  const forgetters: (() => void)[] = [];

  /** Keeps a table in memory until one of its records changes, because it is often read as a whole. */
  function known<T extends { _id: string }>(kept: Table<T>): Table<T> {
    let all: T[] | undefined;
    const forget = () => (all = undefined);
    forgetters.push(forget);
    return {
      ...kept,
      all: () => [...(all ??= kept.all())],
      save(record) {
        forget();
        return kept.save(record);
      },
      change(id, fields) {
        forget();
        return kept.change(id, fields);
      },
      remove(id) {
        forget();
        kept.remove(id);
      },
    };
  }

  return {
    folder,
    users: known(table<StoredUser>('users', 'email', 'comingEmail', 'password', 'federationID', FORWARDING)),
    teams: table<StoredTeam>('teams'),
    signIns: table<SignIn>('signIns', 'user'),
    services: table<ServiceIdentity>('services', 'number', 'expires'),
    notifications: table<StoredNotification>('notifications', 'user'),
    facts: table<Fact>('facts'),
    /** Opens a table of a feature's own, with the fields that `where` may ask for. */
    table,
    /** Keeps all of it or, when it fails, nothing. */
    together(work: () => void) {
      if (isTogether) return work();
      database.exec('BEGIN');
      isTogether = true;
      try {
        work();
        database.exec('COMMIT');
      } catch (error) {
        // On a full disk the database has rolled back by itself.
        if (database.inTransaction) database.exec('ROLLBACK');
        for (const forget of forgetters) forget();
        makeRoom(error);
        throw error;
      } finally {
        isTogether = false;
      }
    },
    close() {
      clearInterval(refilling);
      database.close();
    },
  };
}
