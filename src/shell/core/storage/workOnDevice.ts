import { uuid } from '../../../shared/uuid.ts';

interface Entry {
  /** Tab, owner and name. */
  id: string;
  tab: string;
  /** Owner and name. */
  key: string;
  work: object;
  writtenAt: number;
}

/** Where the work of this tab outlives its page. */
export interface WorkOnDevice {
  /**
   * The work of this tab and of closed ones. The work of a closed tab stays that tab's until somebody goes on with it
   * here.
   */
  all(): Promise<Map<string, object>>;
  /** Writes works under their keys. Without a work the one under the key is deleted. */
  write(changes: (readonly [key: string, work: object | undefined])[]): Promise<void>;
  /** The works of this owner in any tab. */
  allOf(owner: string): Promise<object[]>;
  /** Removes the works of this owner in all tabs. */
  removeOf(owner: string): Promise<void>;
  removeOthers(owner: string): Promise<void>;
}

/** A tab that was closed may be opened again; later than this nobody does. */
const LONGEST_STAY = 7 * 24 * 60 * 60 * 1000;

/** A reload may begin before its former page is quite gone. */
const PATIENCE = 1000;

/** The tab's name. A duplicated tab begins with the name of the first, whose page still holds it, and gets another. */
export async function nameTab(tabs: Storage, key: string): Promise<string> {
  const tab = tabs.getItem(key) ?? uuid();
  const isOwn = await new Promise<boolean>((resolve) => {
    const hold = () => new Promise(() => resolve(true));
    navigator.locks
      ?.request(`${key} ${tab}`, { signal: AbortSignal.timeout(PATIENCE) }, hold)
      .catch(({ name }) => resolve(name !== 'TimeoutError'));
    if (!navigator.locks) resolve(true);
  });
  if (isOwn) tabs.setItem(key, tab);
  else tabs.removeItem(key);
  return isOwn ? tab : nameTab(tabs, key);
}

const isOwn = (entry: Entry, owner: string) => entry.key.startsWith(`${owner} `);

/** The entries of tabs that are gone. A browser that can't tell has none. */
async function leftIn(entries: Entry[], key: string): Promise<Entry[]> {
  const open = await navigator.locks?.query();
  const isOpen = ({ tab }: Entry) => open?.held?.some(({ name }) => name === `${key} ${tab}`) ?? true;
  return entries.filter((entry) => !isOpen(entry)).toSorted((a, b) => a.writtenAt - b.writtenAt);
}

/** What tabs tell each other: `tab` is open again, or another one has taken over what it had kept under `key`. */
interface Taken {
  tab: string;
  key?: string;
}

interface Ears {
  /** Called with the user whose work was given up in another tab. */
  onRemoved(owner: string): void;
  /** What another tab had left is no longer to be had here. */
  onTaken(key: string): void;
}

export async function openWorkOnDevice(
  tabs: Storage,
  key: string,
  { onRemoved, onTaken }: Ears,
): Promise<WorkOnDevice> {
  const tab = await nameTab(tabs, key);
  const otherTabs = new BroadcastChannel('kept-work');
  /** The tabs that have left what lies under these keys. */
  const leftBy = new Map<string, string>();
  const tell = (news: string | Taken) =>
    // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a channel has none
    otherTabs.postMessage(news);
  otherTabs.addEventListener('message', ({ data }: MessageEvent<string | Taken>) => {
    if (typeof data === 'string') return onRemoved(data);
    for (const [left, by] of leftBy) {
      if (by !== data.tab || (data.key ?? left) !== left) continue;
      leftBy.delete(left);
      onTaken(left);
    }
  });
  tell({ tab });
  const database = await new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('kept-work', 1);
    request.addEventListener('upgradeneeded', () =>
      request.result.createObjectStore('work', { keyPath: 'id' }),
    );
    request.addEventListener('success', () => resolve(request.result));
    request.addEventListener('error', () => reject(request.error));
  });

  /** Begins at once, so that a page that goes still gets it done. */
  const change = (step: (store: IDBObjectStore) => void) =>
    new Promise<void>((resolve, reject) => {
      const transaction = database.transaction('work', 'readwrite');
      transaction.addEventListener('complete', () => resolve());
      transaction.addEventListener('abort', () => reject(transaction.error));
      step(transaction.objectStore('work'));
    });

  const remove = (isMeant: (entry: Entry) => boolean) =>
    change((store) => {
      const request = store.openCursor();
      request.addEventListener('success', () => {
        const cursor = request.result;
        if (!cursor) return;
        if (isMeant(cursor.value)) cursor.delete();
        cursor.continue();
      });
    });

  return {
    async all() {
      await remove((entry) => entry.tab !== tab && entry.writtenAt < Date.now() - LONGEST_STAY);
      const entries = await new Promise<Entry[]>((resolve, reject) => {
        const request: IDBRequest<Entry[]> = database.transaction('work').objectStore('work').getAll();
        request.addEventListener('success', () => resolve(request.result));
        request.addEventListener('error', () => reject(request.error));
      });
      const own = entries.filter((entry) => entry.tab === tab);
      const others = entries.filter((entry) => entry.tab !== tab);
      const left = (await leftIn(others, key)).filter((entry) => !own.some((one) => one.key === entry.key));
      for (const entry of left) leftBy.set(entry.key, entry.tab);
      return new Map([...left, ...own].map((entry) => [entry.key, entry.work]));
    },
    async write(changes) {
      // Each entry is written by itself. When the page closes, a large picture may come too late, but the texts are kept.
      const written = changes.map(([key, work]) => {
        const former = leftBy.get(key);
        if (former && leftBy.delete(key)) tell({ tab: former, key });
        return change((store) => {
          const id = `${tab} ${key}`;
          if (work) store.put({ id, tab, key, work, writtenAt: Date.now() } satisfies Entry);
          else store.delete(id);
          if (former) store.delete(`${former} ${key}`);
          store.transaction.commit?.();
        });
      });
      await Promise.all(written);
    },
    async allOf(owner) {
      const works: object[] = [];
      await remove((entry) => {
        if (isOwn(entry, owner)) works.push(entry.work);
        return false;
      });
      return works;
    },
    removeOf(owner) {
      tell(owner);
      return remove((entry) => isOwn(entry, owner));
    },
    removeOthers: (owner) => remove((entry) => !isOwn(entry, owner)),
  };
}
