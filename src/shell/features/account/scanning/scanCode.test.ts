// @vitest-environment happy-dom
import { expect, it } from 'vitest';

import { testShell } from '../../../testing.tsx';
import { scanCode } from './scanCode.ts';

it.each([
  ['SCAN_CANCELED', 0],
  ['CAMERA_UNAVAILABLE', 1],
])("the host's %s gives %i messages and as many moves", async (name, count) => {
  const { shell, said, opened } = await testShell({
    platform: { androidApp: true },
    host: { scanner: { scan: () => Promise.reject({ name }), stop() {} } },
  });
  await scanCode(shell, document.createElement('video'), new AbortController().signal);
  expect([said.mock.calls.length, opened.mock.calls.length]).toEqual([count, count]);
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
