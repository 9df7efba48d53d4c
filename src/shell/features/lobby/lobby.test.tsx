// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../testing.tsx';
import { InviteByLink } from './InviteByLink.tsx';
import { createLobby } from './lobby.ts';

afterEach(cleanup);

test('only experts create a group call, and nobody joins one without its invitation', async () => {
  const { shell, requests, opened, said } = await testShell({
    user: { role: 'technician' },
    features: ['LOBBY'],
  });
  const lobby = shell.service(createLobby);
  await expect(lobby.create([])).rejects.toEqual({ status: 403, message: 'Forbidden' });
  await expect(lobby.join({ callID: 'c1' })).rejects.toThrow('Missing Conference ID');
  expect([requests, opened.mock.calls]).toEqual([[], []]);
  expect(said).toHaveBeenCalledWith({ text: 'views.lobby.error.missingConferenceId', type: 'error' });
});

test('the share dialog copies the link and leads into the call', async () => {
  const { shell, show, opened } = await testShell({ features: ['JOIN'] });
  const copy = vi.spyOn(shell.app, 'copy').mockReturnValue();
  show(<DialogHost />);
  act(() => shell.service(createLobby).share({ callID: 'c1', defaultInvitationID: 'i1' }));
  fireEvent.click(await screen.findByRole('textbox', {}, { timeout: 20_000 }));
  expect(copy).toHaveBeenCalledWith(`${shell.storage.data.credentials.hostname}/join/c1/i1`);
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'views.lobby.button.join' })));
  expect(opened).toHaveBeenCalledWith('JOIN', expect.objectContaining({ joinID: 'c1/i1' }));
});

test('a phone shares the link of the running call, which without an invitation ends with the call', async () => {
  const share = vi.fn(async () => {});
  const { shell, show, enterCall } = await testShell({ page: 'conference', host: { share } });
  await enterCall('c1');
  show(<InviteByLink />);
  fireEvent.click(screen.getByRole('button', { name: 'general.button.share' }));
  expect(share).toHaveBeenCalledWith({
    message: 'social.share.conference.message\n',
    subject: 'social.share.conference.title',
    chooserTitle: 'social.share.conference.title',
    url: `${shell.storage.data.credentials.hostname}/join/c1`,
  });
});
