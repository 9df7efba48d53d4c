// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import type { CodeUpdate } from '../../core/host/host.ts';
import { testShell } from '../../testing.tsx';
import plugin from './plugin.ts';

it('sends an iOS app without a native WebSocket to the store once, and reloads it after a no too', async () => {
  const requestStoreUpdate = vi.fn().mockRejectedValue('declined');
  const codeUpdate: Partial<CodeUpdate> = { requestStoreUpdate };
  const { shell, receive } = await testShell({
    plugins: [plugin],
    platform: { iOSApp: true },
    host: { codeUpdate: codeUpdate as CodeUpdate },
  });
  const reload = vi.spyOn(shell.app, 'reload').mockReturnValue();
  const complain = vi.spyOn(shell.logger, 'error');
  receive('client:config', { mediaServer: 'other' });
  shell.host.hasNativeSocket = true;
  receive('client:config', { mediaServer: 'FS' });
  expect(complain).not.toHaveBeenCalled();

  shell.host.hasNativeSocket = false;
  receive('client:config', { mediaServer: 'FS' });
  receive('client:config', { mediaServer: 'FS' });
  await vi.waitFor(() => expect(reload).toHaveBeenCalled());
  expect(requestStoreUpdate.mock.calls).toEqual([['views.confirm.cordovaUpdate.storeUpdateRequiredPlugin']]);
});
