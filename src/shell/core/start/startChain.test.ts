// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import type { UserRecord } from '../../../protocol/user.ts';
import { testShell } from '../../testing.tsx';
import { settle } from '../fakes.ts';
import { browserHost } from '../host/browser.ts';
import type { Host } from '../host/host.ts';
import { startApplication } from './startChain.ts';

async function start({
  role = undefined as UserRecord['role'] | undefined,
  userAgent = 'Chrome/156',
  canCall = true,
  language = '',
  devicesSaved = true,
  areValid = true,
  byFacing = false,
  callID = '',
  isServiceRequested = false,
  vuzix = false,
  selectMediaDevices = vi.fn(async () => {}),
  updated = Promise.resolve(),
  permissions = undefined as Host['permissions'],
} = {}) {
  const { shell } = await testShell({
    platform: { vuzix },
    host: { ...browserHost({ isReady: true }), permissions },
  });
  const { app, auth, callControl, detectDevices, facingMode, router, storage, versionControl } = shell;
  Object.assign(storage.data, { devicesSaved, possibleFacingModes: ['user'], selectedLanguage: 'fr' });
  vi.spyOn(auth, 'checkLoginInformation').mockImplementation(async () => {
    if (!role) return 'notLoggedIn';
    auth.setCurrentUser({ role, language });
    return 'ok';
  });
  vi.spyOn(auth, 'logout').mockResolvedValue();
  vi.spyOn(callControl, 'getCallID').mockReturnValue(callID);
  vi.spyOn(callControl, 'isServiceRequested').mockReturnValue(isServiceRequested);
  vi.spyOn(app, 'setLanguage');
  vi.spyOn(detectDevices, 'refreshAndValidateDevices').mockResolvedValue(areValid);
  vi.spyOn(facingMode, 'isUsingFacingMode').mockReturnValue(byFacing);
  vi.spyOn(facingMode, 'isFacingModeSet').mockReturnValue(true);
  vi.spyOn(versionControl, 'start').mockReturnValue(updated);
  const go = vi.spyOn(router, 'go').mockResolvedValue(true);
  const outcome = startApplication({
    settleOffer: async () => {},
    testResolution: async () => {},
    ...shell,
    userAgent,
    canCall,
    selectMediaDevices,
  }).then(
    () => 'started',
    (failure) => failure,
  );
  return { outcome, app, auth, go, selectMediaDevices, versionControl };
}

it.each([{ userAgent: 'Firefox/140' }, { canCall: false }])(
  'goes no further in a browser with %o',
  async (lack) => {
    const { outcome, app } = await start(lack);
    expect(await outcome).toBe('PLATFORM_NOT_SUPPORTED');
    expect(app.setLanguage).not.toHaveBeenCalled();
  },
);

it('waits on the page that asks for the permissions until they are granted', async () => {
  const { outcome, app, go } = await start({
    permissions: { areGranted: async () => false, openSettings: vi.fn() },
  });
  await vi.waitFor(() => expect(go).toHaveBeenCalledWith('PERMISSIONS_NOT_GRANTED'));
  expect(app.setLanguage).not.toHaveBeenCalled();
  app.trigger('permissionsGranted');
  expect(await outcome).toBe('started');
});

it('waits on glasses and phones until the pages in the app are new', async () => {
  let finish = () => {};
  const updated = new Promise<void>((resolve) => {
    finish = resolve;
  });
  const { outcome, app, versionControl } = await start({ vuzix: true, updated });
  await vi.waitFor(() => expect(versionControl.start).toHaveBeenCalled());
  await settle();
  expect(app.setLanguage).not.toHaveBeenCalled();
  finish();
  expect(await outcome).toBe('started');
});

it.each([
  ['de', 'de'],
  ['', 'fr'],
])(
  'speaks the language of the person who is signed in, else the one chosen here (%j)',
  async (language, code) => {
    const { outcome, app } = await start({ role: 'expert', language });
    expect(await outcome).toBe('started');
    expect(app.setLanguage).toHaveBeenCalledWith({ code });
  },
);

it('asks an administrator nothing, and signs an api-user out', async () => {
  const admin = await start({ role: 'admin', devicesSaved: false });
  expect(await admin.outcome).toBe('IS_ADMIN');
  expect(admin.selectMediaDevices).not.toHaveBeenCalled();
  const machine = await start({ role: 'api-user' });
  expect(await machine.outcome).toBe('started');
  expect(machine.auth.logout).toHaveBeenCalledOnce();
});

it.each([
  [{ devicesSaved: false }, 1],
  [{ areValid: false }, 1],
  [{}, 0],
  [{ devicesSaved: false, vuzix: true }, 0],
  [{ devicesSaved: false, byFacing: true }, 0],
  [{ devicesSaved: false, callID: 'accepted' }, 0],
  [{ devicesSaved: false, isServiceRequested: true }, 0],
])('for %j the device dialog opens %i times', async (situation, times) => {
  const { outcome, selectMediaDevices } = await start(situation);
  expect(await outcome).toBe('started');
  expect(selectMediaDevices).toHaveBeenCalledTimes(times);
});

it('says so when nobody chose the devices', async () => {
  const { outcome } = await start({
    devicesSaved: false,
    selectMediaDevices: vi.fn(() => Promise.reject(new Error())),
  });
  expect(await outcome).toBe('DEVICES_NOT_SELECTED');
});
