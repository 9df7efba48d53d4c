// @vitest-environment happy-dom
import { expect, it } from 'vitest';

import { events } from '../../../../shared/events.ts';
import { testShell } from '../../../testing.tsx';
import { scanCode } from './scanCode.ts';

it.each([
  ['SCAN_CANCELED', 0, 'QR_CODE_SCANNER'],
  ['CAMERA_UNAVAILABLE', 1, 'DASHBOARD'],
])("the host's %s gives %i messages and shows %s, also before features open", async (name, count, page) => {
  const { shell, said, opened } = await testShell({
    page: 'QR_CODE_SCANNER',
    platform: { androidApp: true },
    host: { scanner: { scan: () => Promise.reject({ name }), stop() {} } },
  });
  opened.mockReturnValue(false);
  await scanCode(shell, document.createElement('video'), new AbortController().signal);
  await shell.router.settled();
  expect([said.mock.calls.length, shell.router.current.get()?.name]).toEqual([count, page]);
});

it('the phone’s own button leads from the scanner to the start page', async () => {
  const phone = events<{ backbutton: void }>();
  const { shell } = await testShell({
    page: 'QR_CODE_SCANNER',
    platform: { androidApp: true },
    host: {
      scanner: { scan: () => new Promise(() => {}), stop() {} },
      on: (name, listener, options) => void (name === 'backbutton' && phone.on(name, listener, options)),
    },
  });
  void scanCode(shell, document.createElement('video'), new AbortController().signal);
  phone.send('backbutton');
  await shell.router.settled();
  expect(shell.router.current.get()?.name).toBe('DASHBOARD');
});

it.each([
  ['a refused code', 401, 'views.qrCodeScanner.error.invalidQRCode'],
  ['a proxy that has lost the server', 502, 'general.label.systemNotReachable'],
])('%s is called so', async (_, status, text) => {
  const { shell, said } = await testShell({
    platform: { androidApp: true },
    host: { scanner: { scan: async () => 'abc.def', stop() {} } },
    answers: { 'POST /auth/local/qrcodelogin': status },
  });
  await scanCode(shell, document.createElement('video'), new AbortController().signal);
  expect(said.mock.calls).toMatchObject([[{ text }]]);
});

it.each([
  ['contacts', 'contacts'],
  ['DASHBOARD', 'DASHBOARD'],
])('who was on the way to %s as a guest comes to %s by a code that signs in', async (wanted, page) => {
  const { shell, goTo } = await testShell({
    features: ['contacts', 'QR_CODE_SCANNER'],
    platform: { androidApp: true },
    host: { scanner: { scan: async () => 'abc.def', stop() {} } },
    answers: {
      'POST /auth/local/qrcodelogin': { token: 'new' },
      'GET /auth/local/checkLogin': { token: 'new' },
      'GET /api/users/me': { _id: '1', role: 'expert' },
    },
  });
  await goTo(wanted);
  await goTo('QR_CODE_SCANNER');
  await scanCode(shell, document.createElement('video'), new AbortController().signal);
  await shell.router.settled();
  expect(shell.router.current.get()?.name).toBe(page);
});

it.each([
  ['https://maker.example/manuals/7', 1],
  ['https://maker.example/?serial=7', 1],
  ['https://service.example/', 0],
  ['https://service.example/join/1/2', 0],
  ['noxa://chat', 0],
])('%s is opened, with %i messages that it does not work here', async (link, count) => {
  const { shell, said } = await testShell({
    platform: { androidApp: true },
    host: { scanner: { scan: async () => link, stop() {} } },
  });
  shell.storage.data.credentials.hostname = 'https://service.example';
  const opened = new Promise((resolve) => {
    document.addEventListener('launchurlEvent', ({ detail }) => resolve(detail.launchurl), { once: true });
  });
  await scanCode(shell, document.createElement('video'), new AbortController().signal);
  expect(await opened).toBe(link);
  expect(said.mock.calls).toHaveLength(count);
});
