// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import { createAnnouncementService } from './announcementService.ts';

test('an announcement is read above what the members of a call share, which stays open', async () => {
  const { shell } = await testShell();
  void shell.dialogs.show(() => 'a shared document', {}, { plain: true });
  void shell.service(createAnnouncementService).openDialog([]);
  expect(shell.dialogs.open.get()).toHaveLength(2);
});

test('what is not for calls goes as a call begins, however late the server answers', async () => {
  const all = [true, false].map((inCall) => ({ _id: `${inCall}`, title: 'Title', text: 'Text', inCall }));
  const { shell, answers, goTo } = await testShell({
    plugins: [
      { routes: [{ name: 'conference', path: '/conference', page: async () => ({ default: () => null }) }] },
    ],
    answers: { 'GET /api/announcements/active': all },
  });
  const { shown } = shell.service(createAnnouncementService);
  shell.app.trigger('register');
  await expect.poll(shown.get).toEqual(all);
  answers['GET /api/announcements/active'] = new Promise(() => {});
  await goTo('conference');
  expect(shown.get()).toEqual([all[0]]);
});

test('the bar of glasses comes back from a dialog with what came meanwhile', async () => {
  const [old, fresh] = ['Old', 'New'].map((title) => ({ _id: title, title, text: 'Text' }));
  const { shell, answers, requests } = await testShell({
    platform: { vuzix: true },
    answers: { 'GET /api/announcements/active': [old] },
  });
  const { shown, openDialog } = shell.service(createAnnouncementService);
  shell.app.trigger('register');
  await expect.poll(shown.get).toEqual([old]);
  const closed = openDialog([]);
  const asked = requests.length;
  answers['GET /api/announcements/active'] = [fresh];
  shell.app.trigger('register');
  await vi.waitFor(() => expect(requests.length).toBeGreaterThan(asked));
  expect(shown.get()).toEqual([]);
  shell.dialogs.cancelAll();
  await closed;
  await expect.poll(shown.get).toEqual([fresh]);
});

const one = { _id: 'one', title: 'Title', text: 'Text', inCall: true };
test.each([
  ['a single one', one, ['one']],
  ['a list with an odd entry', [null, one], ['one']],
  ['nothing', '', []],
  ['an empty record', {}, []],
])('the server may answer with %s', async (_, answer, expected) => {
  const { shell } = await testShell({ answers: { 'GET /api/announcements/active': answer } });
  const active = await shell.service(createAnnouncementService).getActive();
  expect(active.map(({ _id }) => _id)).toEqual(expected);
});
