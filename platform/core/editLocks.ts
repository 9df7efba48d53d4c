import type { Records } from './records.ts';
import { conflict } from './request.ts';
import { steadyNow } from './time.ts';

const LAPSES_AFTER = 30_000;

interface StoredLock {
  /** The id of the locked record. */
  _id: string;
  holder: string;
  refreshed: number;
}

const isBeingEdited = () => conflict('BeingEdited');

/**
 * The locks of records of one kind: each says who edits the record. A lock that has lapsed stays its holder's until
 * somebody else acquires it, so a laptop that slept costs no work.
 */
export function openEditLocks(records: Records, kind: string) {
  const locks = records.table<StoredLock>(`${kind}Locks`);
  const isHolder = (id: string, user: string) => locks.get(id)?.holder === user;
  // `refreshed` lies in the future if the clock was set back between two runs.
  const isAlive = (id: string) =>
    Math.abs(steadyNow() - (locks.get(id)?.refreshed ?? -Infinity)) < LAPSES_AFTER;
  const take = (_id: string, holder: string) => void locks.save({ _id, holder, refreshed: steadyNow() });

  function requireHolder(id: string, user: string) {
    if (!isHolder(id, user)) throw isBeingEdited();
  }

  return {
    requireHolder,
    acquire(id: string, user: string) {
      if (isAlive(id)) requireHolder(id, user);
      take(id, user);
    },
    /** Never takes a lock: a refresh may arrive after the save. */
    refresh(id: string, user: string) {
      requireHolder(id, user);
      take(id, user);
    },
    release(id: string, user: string) {
      if (isHolder(id, user)) locks.remove(id);
    },
    /** Has to be called before a record is deleted. It refuses while the record is being edited. */
    clear(id: string) {
      if (isAlive(id)) throw isBeingEdited();
      locks.remove(id);
    },
  };
}

/** Acquiring and refreshing reach one route: only the slash at the end of the address tells them apart. */
export const asksToAcquire = ({ url }: Pick<Request, 'url'>) => new URL(url).pathname.endsWith('/');
