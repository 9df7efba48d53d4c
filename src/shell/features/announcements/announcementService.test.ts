// @vitest-environment happy-dom
import { expect, test } from 'vitest';

import { testShell } from '../../testing.tsx';
import { createAnnouncementService } from './announcementService.ts';

test('an announcement is read above what the members of a call share, which stays open', async () => {
  const { shell } = await testShell();
  void shell.dialogs.show(() => 'a shared document', {}, { plain: true });
  void shell.service(createAnnouncementService).openDialog([]);
  expect(shell.dialogs.open.get()).toHaveLength(2);
});
