import type { SavedWork } from '../../../protocol/bridge.ts';
import { statusOf } from '../../../shared/requests/RequestError.ts';

const REFRESH_EVERY = 10_000;

/** The statuses of refusals that have another reason than somebody who edits: no right, or nothing to edit. */
const OTHER_REFUSALS = [401, 403, 404];

/** Whether a refusal tells that somebody else holds the lock. A server with a fault of its own knows nothing of that. */
export function isBeingEdited(error: unknown): boolean {
  const status = statusOf(error);
  return status !== undefined && status < 500 && !OTHER_REFUSALS.includes(status);
}

/** How one kind of record is locked. */
interface LockCalls<Stored, Edited, Sent> {
  /** Returns the record; fails while somebody else holds its lock. */
  acquire(id: string): Promise<Stored>;
  /** What the editor may change of it. */
  read(stored: Stored): Edited;
  /** Hands the record to its editor. */
  load(record: Edited, id: string, stored: Stored): void;
  refresh(id: string): Promise<unknown>;
  /** Ends the lock too. */
  save(id: string, record: Sent, options: { work: SavedWork }): Promise<unknown>;
  release(id: string): Promise<unknown>;
  /** Waits while an earlier save or release is under way. */
  ended(id: string): Promise<void>;
}

/** Keeps two people from editing one record at once. The server holds the lock, and lets it lapse without refreshes. */
export function createEditLock<Stored, Edited, Sent = Edited>(calls: LockCalls<Stored, Edited, Sent>) {
  const { read, load, refresh, ended } = calls;
  // A lock that was lost shows when the save fails.
  const refreshEditLockDateTime = (id: string) => refresh(id).catch(console.error);

  const held = new Set<string>();

  async function acquire(id: string): Promise<Stored> {
    const stored = await calls.acquire(id);
    held.add(id);
    return stored;
  }

  async function end(id: string, ending: Promise<unknown>): Promise<unknown> {
    held.delete(id);
    try {
      return await ending;
    } catch (error) {
      held.add(id);
      throw error;
    }
  }

  const release = (id: string) => end(id, calls.release(id));

  return {
    /** A lock that comes after `signal` has ended is given back: by then the editor may hold something else. */
    async acquire(id: string, signal?: AbortSignal): Promise<Stored> {
      // An earlier save or release would end the new lock.
      await ended(id);
      const stored = await acquire(id);
      if (signal?.aborted) release(id).catch(console.error);
      else load(read(stored), id, stored);
      return stored;
    },
    /** Takes the lock again for a person who may have lost it. Returns the record as the server has it now. */
    regain: async (id: string): Promise<Edited> => read(await acquire(id)),
    save: (id: string, record: Sent, options: { work: SavedWork }) =>
      end(id, calls.save(id, record, options)),
    release,
    /**
     * Renews the lock until `signal` or the page ends. A person who has left without a save gets it again when they
     * come back, and meanwhile it keeps nobody waiting.
     */
    hold(id: string, signal: AbortSignal): void {
      const timer = setInterval(refreshEditLockDateTime, REFRESH_EVERY, id);
      const leave = () => void (held.has(id) && release(id).catch(console.error));
      addEventListener('pagehide', leave, { signal });
      signal.addEventListener('abort', () => {
        clearInterval(timer);
        leave();
      });
    },
  };
}

export type EditLock<Stored, Edited> = ReturnType<typeof createEditLock<Stored, Edited>>;
