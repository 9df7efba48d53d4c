// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { lateAnswer, settle } from '../../core/fakes.ts';
import { HttpError } from '../../core/server/http.ts';
import { testShell } from '../../testing.tsx';
import AnnouncementAdmin from './AnnouncementAdmin.tsx';
import AnnouncementAdminDialog from './AnnouncementAdminDialog.tsx';

afterEach(cleanup);

it('shows the latest list, however late an older one comes', async () => {
  const { answer, arrive } = lateAnswer();
  const answers = [answer, [{ _id: '1', title: 'New title', text: '', inCall: true }]];
  const { show, receive } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: { 'GET /api/announcements/': () => answers.shift() },
  });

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

it('draws a long list as it scrolls', async () => {
  const all = Array.from({ length: 500 }, (_, index) => ({
    _id: `${index}`,
    title: `No. ${index}`,
    text: '',
  }));
  const { show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: { 'GET /api/announcements/': all },
  });
  show(<AnnouncementAdmin />);
  await screen.findByText('No. 0');
  expect(screen.queryByText('No. 300')).toBeNull();
  fireEvent.scroll(screen.getByRole('list').parentElement!, { target: { scrollTop: 300 * 96 } });
  expect([screen.queryByText('No. 0'), screen.queryByText('No. 300')?.tagName]).toEqual([null, 'STRONG']);
});

it.each([
  ['a new one', {}, 403, ['general.label.error.forbidden']],
  ['a known one', { id: '1' }, 403, ['general.label.error.forbidden']],
  ['a known one that the server fails at', { id: '1' }, 500, ['general.label.error']],
  ['a new one while the server fails', {}, 500, []],
])('the editor closes at once for who may not write %s', async (_, locals, status, told) => {
  const { show, said } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: { 'GET /api/announcements/': status, 'GET /api/announcements/1': status },
  });
  const cancel = vi.fn();
  await act(async () => {
    show(<AnnouncementAdminDialog locals={locals} close={() => {}} cancel={cancel} />);
    await settle();
  });
  expect([said.mock.calls.map(([toast]) => toast.text), cancel.mock.calls.length]).toEqual([
    told,
    told.length,
  ]);
});

it('what the server has stored though its answer got lost is announced once', async () => {
  const list: object[] = [];
  const { show, requests, said } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: {
      'GET /api/announcements/': () => [...list],
      'POST /api/announcements': () => {
        list.push({ _id: 'new', title: 'Inspection', text: 'At noon' });
        return new HttpError(0, undefined);
      },
    },
  });
  const close = vi.fn();
  show(<AnnouncementAdminDialog locals={{}} close={close} cancel={() => {}} />);
  const type = (name: RegExp, value: string) =>
    fireEvent.change(screen.getByRole('textbox', { name }), { target: { value } });
  type(/label\.title/, 'Inspection ');
  type(/label\.text/, 'At noon');
  fireEvent.click(screen.getByRole('switch', { name: /label\.activate/ }));
  await act(async () => {
    fireEvent.click(screen.getByText('general.button.save'));
    await settle();
  });
  expect(close).toHaveBeenCalledOnce();
  expect(said.mock.calls.map(([{ text }]) => text)).toEqual(['general.label.saved']);
  expect(requests.filter(({ call }) => call.startsWith('POST'))).toHaveLength(1);
});
