// @vitest-environment happy-dom
import { cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { KitContext, plainKit } from '../../../ui/kit.ts';
import { testShell } from '../../testing.tsx';
import AnnouncementDialog from './AnnouncementDialog.tsx';

afterEach(cleanup);

it('comes with the next try, and its links lead out of the app, which stays where it is', async () => {
  const path = 'GET /api/announcements/active';
  const { answers, show } = await testShell({ answers: { [path]: 500 } });
  const openLink = vi.fn<(address: string) => void>();
  show(
    <KitContext value={{ ...plainKit, openLink }}>
      <AnnouncementDialog locals={{}} close={() => {}} cancel={() => {}} />
    </KitContext>,
  );
  const again = await screen.findByRole('button', { name: 'general.button.tryAgain' });
  answers[path] = [{ _id: '1', title: 'Maintenance', text: 'See https://example.com/status', inCall: true }];
  fireEvent.click(again);
  const link = await screen.findByRole('link', { name: 'https://example.com/status' });
  expect(fireEvent.click(link)).toBe(false);
  expect(openLink).toHaveBeenCalledWith('https://example.com/status');
});
