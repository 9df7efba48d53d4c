const REFRESH_EVERY = 10_000;

/** The requests by which one kind of record is locked. */
interface LockCalls<Stored, Edited> {
  /** Answers with the record; fails while somebody else holds its lock. */
  acquire(id: string): Promise<Stored>;
  refresh(id: string): Promise<unknown>;
  /** Ends the lock too; with null it does nothing else. */
  save(id: string, record: Edited | null): Promise<unknown>;
}

/** Keeps two people from editing one record at once. The server holds the lock, and lets it lapse without refreshes. */
export function createEditLock<Stored, Edited>({ acquire, refresh, save }: LockCalls<Stored, Edited>) {
  // A lock that was lost shows when the save fails.
  const refreshEditLockDateTime = (id: string) => refresh(id).catch(console.error);

  let released: Promise<unknown> = Promise.resolve();

  return {
    /** After a release that is under way, which would else end the new lock. */
    acquire: (id: string) => released.then(() => acquire(id)),
    save,
    release(id: string) {
      const answer = save(id, null);
      released = answer.catch(() => {});
      return answer;
    },
    /** Renews the lock until `signal` ends. */
    hold(id: string, signal: AbortSignal): void {
      const timer = setInterval(refreshEditLockDateTime, REFRESH_EVERY, id);
      signal.addEventListener('abort', () => clearInterval(timer));
    },
  };
}
