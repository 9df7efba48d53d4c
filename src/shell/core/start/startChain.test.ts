import { expect, it, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import { settle } from '../fakes.ts';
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
  updated = Promise.resolve(),
  permissions = undefined as { areGranted(): Promise<boolean> } | undefined,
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
  const bus = events<any>();
  const app = {
    setLanguage: vi.fn(),
    onEvent: (event: string, tell: () => void) => (event === 'ready' ? tell() : bus.on(event, tell)),
    trigger: bus.send,
  };
  const go = vi.fn<(page: string) => void>();
  const outcome = startApplication({
    app,
    auth,
    userAgent,
    selectMediaDevices,
    host: { permissions },
    router: { go },
    logger: { dev: () => {}, custom: () => () => {} },
    platform: { vuzix },
    storage: {
      platforms: { supported: ['chrome'] },
      data: { devicesSaved, possibleFacingModes: ['user'], selectedLanguage: 'fr' },
    },
    detectDevices: { refreshAndValidateDevices: async () => areValid },
    facingMode: { isUsingFacingMode: () => byFacing, isFacingModeSet: () => true },
    versionControl: { start: () => updated, prepareApplicationData: async () => {} },
  } as any).then(
    () => 'started',
    (failure) => failure,
  );
  return { outcome, app, auth, go, selectMediaDevices };
}

it('goes no further in a browser that cannot run it', async () => {
  const { outcome, app } = start({ userAgent: 'Firefox/140' });
  expect(await outcome).toBe('PLATFORM_NOT_SUPPORTED');
  expect(app.setLanguage).not.toHaveBeenCalled();
});

it('waits on the page that asks for the permissions until they are granted', async () => {
  const { outcome, app, go } = start({ permissions: { areGranted: async () => false } });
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
  const { outcome, app } = start({ vuzix: true, updated });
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
    const { outcome, app } = start({ role: 'expert', language });
    expect(await outcome).toBe('started');
    expect(app.setLanguage).toHaveBeenCalledWith({ code });
  },
);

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
