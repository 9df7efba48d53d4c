// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { fakeFrame } from '../../core/fakes.ts';
import type { LocalFiles } from '../../core/host/host.ts';
import { testShell } from '../../testing.tsx';
import { followIntents } from './followIntents.ts';
import { saveForWidgets } from './saveForWidgets.ts';

it('writes an embedded screen’s file to the phone, and tells how that went', async () => {
  const write = vi.fn<LocalFiles['write']>().mockResolvedValue('');
  const files = { write } as Partial<LocalFiles> as LocalFiles;
  const { shell, said } = await testShell({
    host: { files, shareFile: async () => {} },
    platform: { androidApp: true },
  });
  saveForWidgets(shell);
  const { frame, say } = fakeFrame();
  shell.rcMessenger.register(frame);

  const content = new Blob(['a,b']);
  say('file:save', { content, name: 'protocol.csv' });
  await vi.waitFor(() => expect(write).toHaveBeenCalledWith('downloads', 'protocol.csv', content));
  await vi.waitFor(() => expect(said).toHaveBeenCalledWith(expect.objectContaining({ type: 'success' })));

  write.mockRejectedValue(new Error('No space.'));
  say('file:save', { content, name: 'protocol.csv' });
  await vi.waitFor(() => expect(said).toHaveBeenCalledWith(expect.objectContaining({ type: 'error' })));
});

it('knows of the share sheet that any embedded screen opens, in a later frame too', async () => {
  const { shell } = await testShell();
  followIntents(shell);
  shell.rcMessenger.register(fakeFrame().frame);
  const { frame, say } = fakeFrame();
  shell.rcMessenger.register(frame);
  for (const inIntent of [true, false]) {
    say('update-app-state-intent', { inIntent });
    expect(shell.app.state.inIntent).toBe(inIntent);
  }
});
