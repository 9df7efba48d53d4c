// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import { state } from '../../../shared/state.ts';
import type { AppEvents } from '../appEvents.ts';
import { askBeforeReload } from '../askBeforeReload.ts';
import type { BroadcastMessages } from '../broadcasts.ts';
import { IDLE, type Ringing } from '../call/signalling.ts';
import { createPages } from '../catalogue/pages.ts';
import { fakeAddressBar, fakePlatform } from '../fakes.ts';
import type { CodeUpdate, Host } from '../host/host.ts';
import type { Platform } from '../platform.ts';
import { createRouter } from '../router/router.ts';
import type { CallTrigger } from '../start/pageRecords.ts';
import { createStorage } from '../storage/storage.ts';
import * as installer from './installUpdate.ts';
import { createVersionControl, readOSVersion } from './versionControl.ts';

const page = async () => ({ default: () => null });
const routes = [{ name: 'UPDATE_REQUIRED', path: '/update-required', page, isDeadEnd: true }] as const;

/** A phone app whose code update answers its fetches with `codes` in turn; 0 is a newer set of pages. */
function phone({ codes = [2], platform = { iOSApp: true } as Partial<Platform> } = {}) {
  const bus = events<AppEvents>();
  const codeUpdate = {
    versions: vi.fn(async () => ({ currentWebVersion: '7', appVersion: '4', buildVersion: '40' })),
    fetch: vi.fn(async () => {
      const code = codes.length > 1 ? codes.shift() : codes[0];
      if (code) throw { code };
    }),
    install: vi.fn(async () => {}),
    configure: vi.fn(async () => {}),
    requestStoreUpdate: vi.fn(async () => {}),
  } satisfies CodeUpdate;
  const host = {
    codeUpdate: codeUpdate as CodeUpdate | undefined,
    appVersion: vi.fn(async () => '4.4.1'),
    messages: { send: vi.fn(), on: () => {} },
    quit: vi.fn(),
  } satisfies Partial<Host>;
  localStorage.clear();
  const storage = createStorage({ notifications: { pushToken: '', pushType: '' } });
  storage.app = { ...storage.app, update: { ...storage.app.update, enabled: true } };
  const shown: unknown[] = [];
  const ringing = state<Ringing>(IDLE);
  const needs = {
    broadcasts: events<BroadcastMessages>(),
    callControl: {
      ringing,
      isCallUnderWay: () => ringing.get() !== IDLE,
      getCallID: () => '',
      getDefaultInvitationID: () => '',
    },
    app: { onEvent: bus.on, trigger: vi.fn(), reload: vi.fn(), state: { inIntent: false } },
    dialogs: { show: vi.fn().mockImplementation(async (_, { isOver }) => void shown.push(isOver)) },
    host,
    logger: { dev: vi.fn(), log: vi.fn(), error: vi.fn() },
    page: { callTrigger: null as CallTrigger | null },
    pages: createPages(routes, { whole: async () => {} }),
    platform: fakePlatform(platform),
    router: {
      current: state({ name: 'DASHBOARD', params: {} }),
      go: vi.fn(),
      screens: createRouter({ routes: [], address: fakeAddressBar(), fallback: { name: '', params: {} } })
        .screens,
    },
    storage,
    texts: { t: (key: string) => key },
  };
  return {
    ...needs,
    bus,
    codeUpdate,
    shown,
    versionControl: createVersionControl(needs, async () => installer),
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

it.each([
  ['nothing new', [2], 'Nothing to update.'],
  ['newer pages', [0], 'Update successfully installed.'],
  ['the app unpacks its own pages first', [-18, -18, 2], 'Nothing to update.'],
  ['another failure', [-5], { code: -5 }],
  ['an app that never gets ready', [-18], undefined],
])('%s ends the check once, for everybody who asked', async (_, codes, expected) => {
  const { app, versionControl } = phone({ codes });
  const checks = Promise.allSettled([versionControl.updateApp(), versionControl.updateApp()]);
  await vi.advanceTimersByTimeAsync(60_000);
  for (const outcome of await checks) {
    expect(outcome.status === 'fulfilled' ? outcome.value : outcome.reason).toEqual(expected);
  }
  expect(app.trigger.mock.calls).toEqual([['afterUpdate']]);
});

it('tells of an update at once, of a slow check after a while, and of a quick one never', async () => {
  const quick = phone();
  await quick.versionControl.updateApp();
  await vi.advanceTimersByTimeAsync(5000);
  expect(quick.shown).toHaveLength(0);

  const slow = phone({ codes: [-18, -18, -18, 2] });
  const check = slow.versionControl.updateApp();
  await vi.advanceTimersByTimeAsync(1500);
  expect(slow.shown).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(3000);
  await Promise.all([check, slow.shown[0]]);

  const update = phone({ codes: [0] });
  let finish = () => {};
  update.codeUpdate.install.mockReturnValue(new Promise((resolve) => (finish = resolve)));
  const installed = update.versionControl.updateApp();
  await vi.advanceTimersByTimeAsync(0);
  expect(update.shown).toHaveLength(1);
  finish();
  await Promise.all([installed, update.shown[0]]);
});

it.each([
  ['an iPhone', { iOSApp: true }, ['reload']],
  ['an Android phone', { androidApp: true }, ['quit']],
  ['glasses', { androidApp: true, vuzix: true }, ['UPDATE_REQUIRED']],
])('an app that is too old goes no further on %s', async (_, platform, expected) => {
  const { app, host, router, versionControl } = phone({ codes: [-2], platform });
  void versionControl.updateApp();
  await vi.advanceTimersByTimeAsync(0);
  const done = [...router.go.mock.calls.flat()];
  if (app.reload.mock.calls.length) done.push('reload');
  if (host.quit.mock.calls.length) done.push('quit');
  expect(done).toEqual(expected);
  expect(app.trigger).not.toHaveBeenCalled();
});

it('checks when the app comes back, but not during a call, on the way into one or while a file is chosen', async () => {
  const { app, bus, codeUpdate, router, versionControl } = phone();
  await versionControl.start();
  bus.send('resume');
  await vi.advanceTimersByTimeAsync(0);
  expect(codeUpdate.fetch).toHaveBeenCalledTimes(2);
  app.state.inIntent = true;
  bus.send('resume');
  app.state.inIntent = false;
  for (const name of ['conference', 'JOIN']) {
    router.current.set({ name, params: {} });
    bus.send('resume');
    await vi.advanceTimersByTimeAsync(0);
  }
  expect(codeUpdate.fetch).toHaveBeenCalledTimes(2);
});

it('leaves the page to somebody who has gone further in it, or writes, until a later return', async () => {
  const { bus, codeUpdate, router, versionControl } = phone({ codes: [2, 0] });
  await versionControl.start();
  const comeBack = async () => {
    bus.send('resume');
    await vi.advanceTimersByTimeAsync(0);
  };
  router.screens.changed({ from: '/instructions', to: '/instructions/run/filter' });
  await comeBack();
  router.screens.back();
  const field = document.body.appendChild(document.createElement('input'));
  field.focus();
  await comeBack();
  expect(codeUpdate.install).not.toHaveBeenCalled();
  field.remove();
  await comeBack();
  expect(codeUpdate.install).toHaveBeenCalledOnce();
});

it('a call that begins during a download goes first; what was fetched is installed at the next return', async () => {
  const { app, bus, callControl, codeUpdate, shown, versionControl } = phone();
  await versionControl.start();
  let finish = () => {};
  codeUpdate.fetch.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  bus.send('resume');
  await vi.advanceTimersByTimeAsync(1500);
  expect(shown).toHaveLength(1);
  callControl.ringing.set({ phase: 'unwanted' });
  await Promise.all(shown);
  await vi.advanceTimersByTimeAsync(0);
  expect(app.trigger).toHaveBeenCalledTimes(2);

  finish();
  bus.send('resume');
  await vi.advanceTimersByTimeAsync(5000);
  expect(shown).toHaveLength(1);
  expect(codeUpdate.install).not.toHaveBeenCalled();

  callControl.ringing.set(IDLE);
  bus.send('resume');
  await vi.advanceTimersByTimeAsync(0);
  expect(codeUpdate.install).toHaveBeenCalledOnce();
  expect(codeUpdate.fetch).toHaveBeenCalledTimes(2);
});

it('takes no page away from somebody who is at work on it; the next return installs what was fetched', async () => {
  const { bus, codeUpdate, versionControl } = phone({ codes: [2, 0] });
  await versionControl.start();
  const work = new AbortController();
  askBeforeReload({ desktopApp: false }, () => true, work.signal);
  bus.send('resume');
  await vi.advanceTimersByTimeAsync(0);
  expect(codeUpdate.install).not.toHaveBeenCalled();
  work.abort();
  bus.send('resume');
  await vi.advanceTimersByTimeAsync(0);
  expect(codeUpdate.install).toHaveBeenCalledOnce();
  expect(codeUpdate.fetch).toHaveBeenCalledTimes(2);
});

it('a call that begins, or is accepted, while the host installs goes on with the new pages', async () => {
  const former = phone({ codes: [0] });
  await former.versionControl.updateApp();
  const trigger = { id: 'tara@example.com', name: 'Tara', accepted: true, ready: true };
  former.page.callTrigger = trigger;
  former.callControl.getCallID = () => 'call';
  former.callControl.getDefaultInvitationID = () => 'invitation';
  dispatchEvent(new Event('pagehide'));

  for (const isFirstStart of [true, false]) {
    const { broadcasts, page, router, versionControl } = phone();
    await versionControl.start();
    expect(page.callTrigger).toEqual(isFirstStart ? trigger : null);
    broadcasts.send('application:started');
    const way = ['JOIN', { joinID: 'call/invitation', autoJoin: true }];
    expect(router.go.mock.calls).toEqual(isFirstStart ? [way] : []);
  }
});

it.each([
  ['where the person was, once', 'CHAT', [['CHAT', { chat: 'pump' }]]],
  ['as usual after a page that asked for them', 'UPDATE_REQUIRED', []],
])('newer pages open %s', async (_, name, first) => {
  const former = phone({ codes: [0] });
  former.router.current.set({ name, params: { chat: 'pump' } });
  await former.versionControl.updateApp();
  dispatchEvent(new Event('pagehide'));
  for (const ways of [first, []]) {
    const { broadcasts, router, versionControl } = phone();
    await versionControl.start();
    broadcasts.send('application:started');
    expect(router.go.mock.calls).toEqual(ways);
  }
});

it('keeps another place for updates only when it answers', async () => {
  const ask = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response(null, { status: 404 }));
  const { codeUpdate, storage, versionControl } = phone();
  const configuration = { 'config-file': 'https://updates.example/set/chcp.json' };
  await expect(versionControl.changeCodePushConfig(configuration)).rejects.toThrow('404');
  await expect(versionControl.changeCodePushConfig()).rejects.toThrow('No configuration provided.');
  expect(storage.data.autoUpdatePath).toBeUndefined();

  ask.mockResolvedValue(new Response());
  await versionControl.changeCodePushConfig(configuration);
  expect(storage.data.autoUpdatePath).toBe('https://updates.example/set');
  await versionControl.updateApp();
  expect(codeUpdate.configure.mock.calls).toEqual([[configuration], [configuration]]);
  ask.mockRestore();
});

it('always tells a version, and prepares the data of a new one once', async () => {
  const { host, storage, versionControl } = phone({ platform: { desktopApp: true } });
  host.codeUpdate = undefined;
  await versionControl.prepareApplicationData();
  await versionControl.prepareApplicationData();
  expect(host.messages.send.mock.calls).toEqual([['deleteAppData']]);
  expect(storage.data.appVersion).toBe('4.4.1');

  host.appVersion.mockRejectedValue(new Error('No answer'));
  expect(await versionControl.getVersion()).toEqual({ type: 'electron', version: '', chcp: null });
  await versionControl.prepareApplicationData();
  expect(host.messages.send).toHaveBeenCalledOnce();
});

it.each([
  ['iPhone OS 12_4 like Mac OS X', { iOSApp: true }, '12.4.0'],
  ['iPhone OS 17_5_1 like Mac OS X', { iOSApp: true }, '17.5.1'],
  ['Linux; Android 14; Pixel', { androidApp: true }, '14'],
  ['Linux', { androidApp: true }, 'false'],
  ['Windows NT 10.0', {}, null],
])('%j is system version %s', (userAgent, platform, expected) => {
  expect(readOSVersion(userAgent, fakePlatform(platform))).toBe(expected);
});
