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
