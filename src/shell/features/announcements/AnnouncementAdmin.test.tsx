import { act, cleanup, screen } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';

import { fakeHttp, fakeSocket, lateAnswer, settle } from '../../core/fakes.ts';
// @vitest-environment happy-dom
import type { Shell } from '../../core/shell.ts';
import { fakeFrame } from '../../frame/fakeFrame.tsx';
import { AnnouncementAdmin } from './AnnouncementAdmin.tsx';

afterEach(cleanup);

it('shows the latest list, however late an older one comes', async () => {
  const { answer, arrive } = lateAnswer();
  const answers = [answer, [{ _id: '1', title: 'New title', text: '', inCall: true }]];
  const { http } = fakeHttp(
    { data: { token: '' } as Shell['storage']['data'] },
    {
      'GET /api/announcements/': () => answers.shift(),
    },
  );
  const { socket, receive } = fakeSocket();
  const { shell, show } = fakeFrame({ user: { role: 'admin' } }, { http, socket });
  Object.assign(shell.auth, { hasAdminPrivileges: () => true });
  Object.assign(shell.platform, { getPlatform: () => 'web' });

  show(<AnnouncementAdmin />);
  await act(async () => {
    receive('announcement:update');
    await settle();
    arrive([{ _id: '1', title: 'Old title', text: '', inCall: true }]);
    await settle();
  });
  expect(screen.getAllByRole('listitem').map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining('New title'),
  ]);
});
