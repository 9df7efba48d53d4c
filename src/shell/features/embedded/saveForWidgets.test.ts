// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import type { LocalFiles } from '../../core/host/host.ts';
import { testShell } from '../../testing.tsx';
import { saveForWidgets } from './saveForWidgets.ts';

it('writes an embedded screen’s file to the phone, and tells when that fails', async () => {
  const write = vi.fn<LocalFiles['write']>().mockResolvedValue('');
  const files = { write } as Partial<LocalFiles> as LocalFiles;
  const { shell, said } = await testShell({
    host: { files, shareFile: async () => {} },
    platform: { androidApp: true },
  });
  const messages = events<any>();
  vi.spyOn(shell.rcMessenger, 'on').mockImplementation(messages.on);
  saveForWidgets(shell);

  const content = new Blob(['a,b']);
  messages.send('file:save', { content, name: 'protocol.csv' });
  await vi.waitFor(() => expect(write).toHaveBeenCalledWith('downloads', 'protocol.csv', content));
  expect(said).not.toHaveBeenCalled();

  write.mockRejectedValue(new Error('No space.'));
  messages.send('file:save', { content, name: 'protocol.csv' });
  await vi.waitFor(() => expect(said).toHaveBeenCalledWith(expect.objectContaining({ type: 'error' })));
});
