// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import RcWrapper from './RcWrapper.tsx';
import { createRcWrapperService } from './rcWrapperService.ts';

test('a screen that goes while another app is in front on its behalf leaves no trace of that', async () => {
  const { shell, show } = await testShell();
  const frames = shell.service(createRcWrapperService);
  // This stands in for a real frame, which this DOM would try to load.
  const frame = document.createElement('div') as unknown as HTMLIFrameElement;
  vi.spyOn(frames, 'getIFrameElement').mockReturnValue(frame);
  const { unmount } = show(<RcWrapper path="/conference" />);
  shell.app.state.inIntent = true;
  unmount();
  await vi.waitFor(() => expect(shell.app.state.inIntent).toBe(false));
});
