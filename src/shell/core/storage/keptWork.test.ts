// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import { pause } from '../../../shared/pause.ts';
import type { BroadcastMessages } from '../broadcasts.ts';
import { createKeptWork } from './keptWork.ts';
import type { openWorkOnDevice } from './workOnDevice.ts';

/** What the device holds, by key. */
const stored = new Map<string, object>();
/** In ms. How long it writes. */
const device = { takes: 0 };
/** Tells this window that somebody has signed out in another one. */
let tellSignOut: (owner: string) => void;
const openDevice: typeof openWorkOnDevice = async (_tabs, _key, { onRemoved }) => {
  tellSignOut = onRemoved;
  return {
    all: async () => new Map(stored),
    async write(changes) {
      if (device.takes) await pause(device.takes);
      for (const [key, work] of changes) {
        if (work) stored.set(key, work);
        else stored.delete(key);
      }
    },
    allOf: async () => [...stored.values()],
    removeOf: async () => stored.clear(),
    removeOthers: async () => {},
  };
};
vi.mock('./workOnDevice.ts', () => ({
  openWorkOnDevice: (...ears: Parameters<typeof openDevice>) => openDevice(...ears),
}));
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  device.takes = 0;
});

function start() {
  const broadcasts = events<BroadcastMessages>();
  let _id: string | undefined;
  const kept = createKeptWork({
    auth: { getCurrentUser: () => ({ _id }) },
    broadcasts,
    platform: { isPhoneApp: false, desktopApp: false },
    logger: { error() {} },
  });
  return {
    kept,
    signIn(id: string) {
      _id = id;
      broadcasts.send('AUTH:USER_LOGGED_IN');
    },
    /** Ends the session, as the server does. */
    endSession() {
      _id = undefined;
      broadcasts.send('AUTH:RESET');
    },
  };
}

it('gives work back to the account that began it, also after its session has ended', async () => {
  const { kept, signIn, endSession } = start();
  signIn('tara');
  kept.keep('instruction', { title: 'Filter' });
  endSession();
  expect(kept.find('instruction')).toBeUndefined();
  signIn('tara');
  expect(kept.find('instruction')).toEqual({ title: 'Filter' });
  kept.drop('instruction');
  expect(await kept.isEmpty()).toBe(true);
});

it('has nothing left for the next person, nor after a sign-out that somebody chose', async () => {
  const { kept, signIn, endSession } = start();
  signIn('tara');
  kept.keep('instruction', { title: 'Filter' });
  endSession();
  signIn('erik');
  endSession();
  signIn('tara');
  expect(await kept.isEmpty()).toBe(true);

  kept.keep('instruction', { title: 'Filter' });
  await kept.forget();
  expect(kept.find('instruction')).toBeUndefined();
});

it('counts nothing to what a sign-out costs that was only read', async () => {
  const { kept, signIn } = start();
  signIn('tara');
  kept.keep('run', { step: 'second', isOnlyRead: true });
  expect(await kept.isEmpty()).toBe(true);
  kept.keep('run', { step: 'second', isOnlyRead: false });
  expect(await kept.isEmpty()).toBe(false);
});

it('does not count a record that was saved a moment ago to what a sign-out costs, files and all', async () => {
  vi.stubGlobal('indexedDB', {});
  const { kept, signIn } = start();
  signIn('tara');
  kept.keep('instruction', { uploads: 'picture' });
  await vi.waitFor(() => expect(stored.size).toBe(1));
  kept.drop('instruction');
  expect(await kept.begun()).toEqual([]);
});

it('leaves nothing on the device of what somebody had begun who signs out in another window', async () => {
  vi.stubGlobal('indexedDB', {});
  const { kept, signIn } = start();
  signIn('tara');
  // The other window has cleared the device a moment before this one writes.
  kept.keep('instruction', { title: 'Filter' });
  await vi.waitFor(() => expect(stored.size).toBe(1));
  tellSignOut('tara');
  await vi.waitFor(() => expect(stored.size).toBe(0));
  // The server has not yet ended the sign-in here.
  kept.keep('instruction', { title: 'Filter, once more' });
  await kept.begun();
  expect(stored.size).toBe(0);

  signIn('tara');
  expect(kept.find('instruction')).toBeUndefined();
  kept.keep('instruction', { title: 'Pump' });
  await vi.waitFor(() => expect([...stored.values()]).toEqual([{ title: 'Pump' }]));
});

it('writes what is typed to the device also soon after a film that took it long', async () => {
  vi.stubGlobal('indexedDB', {});
  const { kept, signIn } = start();
  signIn('tara');
  await kept.ready;
  vi.useFakeTimers();
  device.takes = 20_000;
  kept.keep('uploads', { files: ['film'] });
  await vi.advanceTimersByTimeAsync(21_000);
  device.takes = 0;
  kept.keep('instruction', { title: 'Filter' });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(stored.get('tara instruction')).toEqual({ title: 'Filter' });
});
