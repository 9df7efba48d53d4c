import type { KeptWork, WithPlace } from '../../../protocol/bridge.ts';
import { inTime } from '../../../shared/pause.ts';
import type { Auth } from '../auth/auth.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Platform } from '../platform.ts';
import type { Logger } from '../reports/logger.ts';
import type { WorkOnDevice } from './workOnDevice.ts';

/** The shell keeps the work of both applications, because what a frame keeps is gone when the frame is closed. */
export interface ShellKeptWork extends KeptWork {
  /** Resolves when the work that earlier pages of this tab, and closed tabs, have left on the device is loaded. */
  readonly ready: Promise<unknown>;
  /** What the person who is signed in has begun on this device, in any tab. */
  begun(): Promise<object[]>;
  isEmpty(): Promise<boolean>;
  /** Deletes the work of the person who signs out; `own` names them when they are signed out already. */
  forget(own?: string): Promise<void>;
}

interface Needs {
  auth: Pick<Auth, 'getCurrentUser'>;
  broadcasts: Pick<Broadcasts, 'on'>;
  platform: Pick<Platform, 'isPhoneApp' | 'desktopApp'>;
  logger: Pick<Logger, 'error'>;
}

/** The name under which this tab's work lies on the device. */
const TAB = 'kept-work';

const LONGEST_WAIT = 2000;
/** After each write to the device the next one waits this many times as long as it took, so that typing stays quick. */
const REST = 20;
const SHORTEST_REST = 300;
/** A film takes long, but holds up nobody who types. */
const LONGEST_REST = 10_000;

/** Whether the person would lose something: who has only read would not. */
const isWritten = (work: object) => !(work as Partial<WithPlace>).isOnlyRead;

export function createKeptWork({ auth, broadcasts, platform, logger }: Needs): ShellKeptWork {
  // The phone apps and the desktop program have one window, and what it began must be there after the system has ended
  // it.
  const tabs = platform.isPhoneApp || platform.desktopApp ? localStorage : sessionStorage;
  /** The kept works, by owner and name. */
  const works = new Map<string, object>();
  const unwritten = new Set<string>();
  let device: Promise<WorkOnDevice | undefined> | undefined;
  let opened: WorkOnDevice | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let rest = SHORTEST_REST;
  let writtenAt = -Infinity;

  /** Who has signed out in another window: here their sign-in may end a moment later, and nothing more is kept. */
  let gone: string | undefined;

  const owner = () => auth.getCurrentUser()._id ?? '';
  const keyOf = (name: string) => `${owner()} ${name}`;
  const names = () =>
    [...works.keys()].flatMap((key) => (key.startsWith(keyOf('')) ? key.slice(keyOf('').length) : []));

  function open() {
    device ??= (async () => {
      if (!globalThis.indexedDB) return undefined;
      const { openWorkOnDevice } = await import('./workOnDevice.ts');
      return (opened = await openWorkOnDevice(tabs, TAB, { onRemoved: removeOf, onTaken }));
    })().catch((error) => void logger.error(error));
    return device;
  }

  async function write(): Promise<void> {
    clearTimeout(timer);
    timer = undefined;
    // While a page closes, code after an `await` may not run any more. So an open database is used at once.
    const device = opened ?? (await open());
    for (const key of unwritten) {
      const work = works.get(key);
      // A record that was made in a frame would keep the whole frame in memory, so it is copied.
      if (work && !(work instanceof Object)) works.set(key, structuredClone(work));
    }
    const changes = [...unwritten].map((key) => [key, works.get(key)] as const);
    unwritten.clear();
    const startedAt = performance.now();
    try {
      await device?.write(changes);
    } catch (error) {
      // The work is still kept in memory, until the page is closed.
      logger.error(error);
    }
    writtenAt = performance.now();
    rest = Math.min(LONGEST_REST, Math.max(SHORTEST_REST, (writtenAt - startedAt) * REST));
  }

  function note(key: string) {
    // A guest's work isn't written to the device: guests have no id, and the next one would get it.
    if (key.startsWith(' ')) return;
    unwritten.add(key);
    timer ??= setTimeout(write, writtenAt + rest - performance.now());
  }

  function remove(isMeant: (key: string) => boolean) {
    for (const key of works.keys()) {
      if (!isMeant(key)) continue;
      works.delete(key);
      // This window may have written the work after another one had cleared the device.
      note(key);
    }
  }

  const worksOf = (own: string) =>
    [...works].flatMap(([key, work]) => (key.startsWith(`${own} `) ? work : []));

  function removeOf(own: string) {
    gone = own;
    remove((key) => key.startsWith(`${own} `));
  }

  /** Another tab has taken over this work. It stays here, too, when somebody has changed it here since. */
  const onTaken = (key: string) => void (unwritten.has(key) || works.delete(key));

  async function load(own?: string) {
    const device = await open();
    if (own) await device?.removeOthers(own);
    for (const [key, work] of (await device?.all()) ?? [])
      if (!works.has(key) && !unwritten.has(key)) works.set(key, work);
  }
  const loaded = (own?: string) => inTime(load(own).catch(logger.error), LONGEST_WAIT);

  /** Asks the device, and gives up after a while, so that a sign-out never hangs on it. */
  const onDevice = <Answer>(ask: (device: WorkOnDevice) => Promise<Answer>) =>
    inTime(
      open()
        .then(async (device) => {
          // Work that was saved or given up a moment ago may still be on the device.
          if (unwritten.size > 0) await write();
          return device && ask(device);
        })
        .catch((error) => void logger.error(error)),
      LONGEST_WAIT,
    );

  addEventListener('pagehide', () => void (unwritten.size > 0 && write()));
  broadcasts.on('AUTH:USER_LOGGED_IN', () => {
    gone = undefined;
    const own = owner();
    remove((key) => !key.startsWith(`${own} `));
    // The database is opened now, because a page that closes can only write to one that is open.
    ready = loaded(own);
  });

  let ready: Promise<unknown> = tabs.getItem(TAB) ? loaded() : Promise.resolve();

  const begun = async () => [
    ...worksOf(owner()),
    ...((await onDevice((device) => device.allOf(owner()))) ?? []),
  ];

  return {
    get ready() {
      return ready;
    },
    find: <Work extends object>(name: string) => works.get(keyOf(name)) as Partial<Work> | undefined,
    keep(name, work) {
      if (owner() === gone) return;
      const key = keyOf(name);
      works.set(key, work);
      note(key);
    },
    drop(name) {
      const key = keyOf(name);
      if (works.delete(key)) note(key);
    },
    names,
    begun,
    isEmpty: async () => !worksOf(owner()).some(isWritten) && !(await begun()).some(isWritten),
    async forget(own = owner()) {
      removeOf(own);
      await onDevice((device) => device.removeOf(own));
    },
  };
}
