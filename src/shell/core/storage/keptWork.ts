import type { KeptWork, WithPlace } from '../../../protocol/bridge.ts';
import { inTime } from '../../../shared/pause.ts';
import type { Auth } from '../auth/auth.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Platform } from '../platform.ts';
import type { Logger } from '../reports/logger.ts';
import type { WorkOnDevice } from './workOnDevice.ts';

/** It keeps the work of both applications, because a frame takes everything along when it goes. */
export interface ShellKeptWork extends KeptWork {
  /** Resolves when what earlier pages of this tab, and tabs that are gone, have left is there. */
  readonly ready: Promise<unknown>;
  /** What the person who is signed in has begun on this device, in any tab. */
  begun(): Promise<object[]>;
  isEmpty(): Promise<boolean>;
  /** The person leaves knowingly, or is signed out by now and named. Returns what they had begun. */
  forget(own?: string): Promise<object[]>;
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
/** Writing megabytes must not slow down whoever types them: the device rests for so many times as long as it took. */
const REST = 20;
const SHORTEST_REST = 300;

/** Whoever has only read loses nothing. */
const isWritten = (work: object) => !(work as Partial<WithPlace>).isOnlyRead;

export function createKeptWork({ auth, broadcasts, platform, logger }: Needs): ShellKeptWork {
  // An app has one window, and systems end it when another app needs its memory.
  const tabs = platform.isPhoneApp || platform.desktopApp ? localStorage : sessionStorage;
  /** By owner and name. */
  const works = new Map<string, object>();
  const unwritten = new Set<string>();
  let device: Promise<WorkOnDevice | undefined> | undefined;
  let opened: WorkOnDevice | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let rest = SHORTEST_REST;
  let writtenAt = -Infinity;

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
    // A page that goes can't wait for a promise first, and writes what an earlier call still waits with.
    const device = opened ?? (await open());
    for (const key of unwritten) {
      const work = works.get(key);
      // A record of a frame's own would hold on to the whole frame.
      if (work && !(work instanceof Object)) works.set(key, structuredClone(work));
    }
    const changes = [...unwritten].map((key) => [key, works.get(key)] as const);
    unwritten.clear();
    const startedAt = performance.now();
    try {
      await device?.write(changes);
    } catch (error) {
      // It still outlives its screen.
      logger.error(error);
    }
    writtenAt = performance.now();
    rest = Math.max(SHORTEST_REST, (writtenAt - startedAt) * REST);
  }

  function note(key: string) {
    // What a guest has begun stays with the page: the next guest has no other name.
    if (key.startsWith(' ')) return;
    unwritten.add(key);
    timer ??= setTimeout(write, writtenAt + rest - performance.now());
  }

  function remove(isMeant: (key: string) => boolean) {
    for (const key of works.keys()) if (isMeant(key)) works.delete(key);
  }

  const worksOf = (own: string) =>
    [...works].flatMap(([key, work]) => (key.startsWith(`${own} `) ? work : []));

  function removeOf(own: string): object[] {
    const begun = worksOf(own);
    remove((key) => key.startsWith(`${own} `));
    return begun;
  }

  /** What somebody has gone on with here stays. */
  const onTaken = (key: string) => void (unwritten.has(key) || works.delete(key));

  async function load(own?: string) {
    const device = await open();
    if (own) await device?.removeOthers(own);
    for (const [key, work] of (await device?.all()) ?? [])
      if (!works.has(key) && !unwritten.has(key)) works.set(key, work);
  }
  const loaded = (own?: string) => inTime(load(own).catch(logger.error), LONGEST_WAIT);

  /** Nobody is kept signed in by a device that doesn't answer. */
  const onDevice = <Answer>(ask: (device: WorkOnDevice) => Promise<Answer>) =>
    inTime(
      open()
        .then(async (device) => {
          // It may still hold what was saved or given up a moment ago.
          if (unwritten.size > 0) await write();
          return device && ask(device);
        })
        .catch((error) => void logger.error(error)),
      LONGEST_WAIT,
    );

  addEventListener('pagehide', () => void (unwritten.size > 0 && write()));
  broadcasts.on('AUTH:USER_LOGGED_IN', () => {
    const own = owner();
    remove((key) => !key.startsWith(`${own} `));
    // The page may go at the first word that somebody writes, and keeps that only when the device is open by then.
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
      return [...removeOf(own), ...((await onDevice((device) => device.removeOf(own))) ?? [])];
    },
  };
}
