import { expect, it, vi } from 'vitest';

import { startApplication } from './startChain.ts';

function start({
  role = undefined as string | undefined,
  userAgent = 'Chrome/156',
  language = '',
  devicesSaved = true,
  areValid = true,
  byFacing = false,
  vuzix = false,
  selectMediaDevices = vi.fn(async () => {}),
} = {}) {
  const user = { role, language };
  const auth = {
    checkLoginInformation: async () => (role ? 'ok' : 'notLoggedIn'),
    getRole: () => user.role,
    isAdmin: () => user.role === 'admin',
    getCurrentUser: () => user,
    logout: vi.fn(async () => {
      user.role = undefined;
    }),
  };
  const app = { setLanguage: vi.fn(), onEvent: (_: string, tell: () => void) => tell() };
  const outcome = startApplication({
    app,
    auth,
    userAgent,
    selectMediaDevices,
    logger: { dev: () => {}, custom: () => () => {} },
    platform: { vuzix },
    storage: { platforms: { supported: ['chrome'] }, data: { devicesSaved, possibleFacingModes: ['user'] } },
    detectDevices: { refreshAndValidateDevices: async () => areValid },
    facingMode: { isUsingFacingMode: () => byFacing, isFacingModeSet: () => true },
  } as any).then(
    () => 'started',
    (failure) => failure,
  );
  return { outcome, app, auth, selectMediaDevices };
}

it('goes no further in a browser that cannot run it', async () => {
  const { outcome, app } = start({ userAgent: 'Firefox/140' });
  expect(await outcome).toBe('PLATFORM_NOT_SUPPORTED');
  expect(app.setLanguage).not.toHaveBeenCalled();
});

it('speaks the language of the person who is signed in', async () => {
  const { outcome, app } = start({ role: 'expert', language: 'de' });
  expect(await outcome).toBe('started');
  expect(app.setLanguage).toHaveBeenCalledWith({ code: 'de' });
});

it('asks an administrator nothing, and signs an api-user out', async () => {
  const admin = start({ role: 'admin', devicesSaved: false });
  expect(await admin.outcome).toBe('IS_ADMIN');
  expect(admin.selectMediaDevices).not.toHaveBeenCalled();
  const machine = start({ role: 'api-user' });
  expect(await machine.outcome).toBe('started');
  expect(machine.auth.logout).toHaveBeenCalledOnce();
});

it.each([
  [{ devicesSaved: false }, 1],
  [{ areValid: false }, 1],
  [{}, 0],
  [{ devicesSaved: false, vuzix: true }, 0],
  [{ devicesSaved: false, byFacing: true }, 0],
])('for %j the device dialog opens %i times', async (situation, times) => {
  const { outcome, selectMediaDevices } = start(situation);
  expect(await outcome).toBe('started');
  expect(selectMediaDevices).toHaveBeenCalledTimes(times);
});

it('says so when nobody chose the devices', async () => {
  const { outcome } = start({
    devicesSaved: false,
    selectMediaDevices: vi.fn(() => Promise.reject(new Error())),
  });
  expect(await outcome).toBe('DEVICES_NOT_SELECTED');
});
