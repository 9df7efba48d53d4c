const REFRESH_EVERY = 10_000;

/** How one kind of record is locked. */
interface LockCalls<Stored, Edited> {
  /** Answers with the record; fails while somebody else holds its lock. */
  acquire(id: string): Promise<Stored>;
  /** Hands the record to its editor. */
  load(stored: Stored, id: string): void;
  refresh(id: string): Promise<unknown>;
  /** Ends the lock too; with null it does nothing else. */
  save(id: string, record: Edited | null): Promise<unknown>;
}

/** Keeps two people from editing one record at once. The server holds the lock, and lets it lapse without refreshes. */
export function createEditLock<Stored, Edited>({ acquire, load, refresh, save }: LockCalls<Stored, Edited>) {
  // A lock that was lost shows when the save fails.
  const refreshEditLockDateTime = (id: string) => refresh(id).catch(console.error);

  let released: Promise<unknown> = Promise.resolve();

  function release(id: string) {
    const answer = save(id, null);
    released = answer.catch(() => {});
    return answer;
  }

  return {
    /** A lock that comes after `signal` has ended is given back: by then the editor may hold something else. */
    async acquire(id: string, signal?: AbortSignal): Promise<Stored> {
      // A release that is under way would end the new lock.
      await released;
      const stored = await acquire(id);
      if (signal?.aborted) release(id).catch(console.error);
      else load(stored, id);
      return stored;
    },
    save,
    release,
    /** Renews the lock until `signal` ends. */
    hold(id: string, signal: AbortSignal): void {
      const timer = setInterval(refreshEditLockDateTime, REFRESH_EVERY, id);
      signal.addEventListener('abort', () => clearInterval(timer));
    },
  };
}

export type EditLock<Stored, Edited> = ReturnType<typeof createEditLock<Stored, Edited>>;
