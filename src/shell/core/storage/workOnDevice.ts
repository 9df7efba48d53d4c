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
  all(): Promise<[key: string, work: object][]>;
  /** Without a work what lay under the key goes. */
  write(changes: (readonly [key: string, work: object | undefined])[]): Promise<void>;
  /** In any tab. */
  allOf(owner: string): Promise<object[]>;
  /** In all tabs. Answers with what it was. */
  removeOf(owner: string): Promise<object[]>;
  removeOthers(owner: string): Promise<void>;
}

/** A tab that was closed may be opened again; later than this nobody does. */
const LONGEST_STAY = 7 * 24 * 60 * 60 * 1000;

/** A reload may begin before its former page is quite gone. */
const PATIENCE = 1000;

/** The tab's name. One that the browser has duplicated begins with that of the first, whose page holds on to it. */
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

/** `onRemoved` hears whose work was given up in another tab. */
export async function openWorkOnDevice(
  tabs: Storage,
  key: string,
  onRemoved: (owner: string) => void,
): Promise<WorkOnDevice> {
  const tab = await nameTab(tabs, key);
  const otherTabs = new BroadcastChannel('kept-work');
  otherTabs.addEventListener('message', ({ data }) => onRemoved(String(data)));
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
      const store = database.transaction('work').objectStore('work');
      const request: IDBRequest<Entry[]> = store.getAll(IDBKeyRange.bound(`${tab} `, `${tab} \uffff`));
      return new Promise((resolve, reject) => {
        request.addEventListener('success', () =>
          resolve(request.result.map(({ key, work }) => [key, work])),
        );
        request.addEventListener('error', () => reject(request.error));
      });
    },
    async write(changes) {
      // Each by itself: of a page that goes, a picture may not get there in time, and would take the texts along.
      const written = changes.map(([key, work]) =>
        change((store) => {
          const id = `${tab} ${key}`;
          if (work) store.put({ id, tab, key, work, writtenAt: Date.now() } satisfies Entry);
          else store.delete(id);
          store.transaction.commit?.();
        }),
      );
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
    async removeOf(owner) {
      // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a channel has none
      otherTabs.postMessage(owner);
      const removed: object[] = [];
      await remove((entry) => isOwn(entry, owner) && removed.push(entry.work) > 0);
      return removed;
    },
    removeOthers: (owner) => remove((entry) => !isOwn(entry, owner)),
  };
}
