// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, describe, expect, it, vi } from 'vitest';

import type { AnnouncementRecord } from '../../../protocol/announcements.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import { testShell } from '../../testing.tsx';
import AnnouncementAdmin from './AnnouncementAdmin.tsx';
import AnnouncementAdminDialog from './AnnouncementAdminDialog.tsx';

vi.mock('../../../shared/pause.ts', () => ({ pause: async () => {} }));

afterEach(cleanup);

it('shows the latest list, however late an older one comes, also when the next fails', async () => {
  const { answer, arrive } = lateAnswer();
  const answers = [answer, [{ _id: '1', title: 'New title', text: '', inCall: true }], 502];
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
    receive('announcement:update');
    await settle();
  });
  expect(screen.getAllByRole('listitem').map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining('New title'),
  ]);
});

it('a list without an answer is asked for once when the line is back', async () => {
  const { answers, requests, shell, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: { 'GET /api/announcements/': new RequestError(0) },
  });
  show(<AnnouncementAdmin />);
  await act(settle);
  answers['GET /api/announcements/'] = [{ _id: '1', title: 'Inspection', text: '' }];
  act(() => shell.app.trigger('register'));
  await screen.findByText('Inspection');
  expect(requests.filter(({ call }) => call === 'GET /api/announcements/')).toHaveLength(2);
});

it('draws a long list as the page around it scrolls', async () => {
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
  const list = screen.getByRole('list');
  list.getBoundingClientRect = () => new DOMRect(0, -300 * 96);
  fireEvent.scroll(list.closest('section')!.parentElement!);
  expect([screen.queryByText('No. 0'), screen.queryByText('No. 300')?.tagName]).toEqual([null, 'STRONG']);
});

it.each([
  ['a new one', {}, 403, ['general.label.error.forbidden']],
  ['a known one', { id: '1' }, 403, ['general.label.error.forbidden']],
  ['a known one that the server fails at', { id: '1' }, 500, ['general.label.error']],
  ['one that is gone', { id: '1' }, 404, ['general.label.deletedMeanwhile']],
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

it('"Save" leads to the first field that lacks something', async () => {
  const { show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: { 'GET /api/announcements/': [] },
  });
  show(<AnnouncementAdminDialog locals={{}} close={() => {}} cancel={() => {}} />);
  fireEvent.change(screen.getByLabelText(/label.title/), { target: { value: 'Maintenance' } });
  fireEvent.click(screen.getByRole('button', { name: /save/i }));
  await vi.waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText(/label.text/)));
});

it('what the server has stored though its answer got lost is announced once', async () => {
  const list: object[] = [];
  const { show, requests, said } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: {
      'GET /api/announcements/': () => [...list],
      'POST /api/announcements': () => {
        list.push({ _id: 'new', title: 'Inspection', text: 'At noon' });
        return new RequestError(0);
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

it('a deletion whose answer got lost is not called failed, and leaves alone what is selected meanwhile', async () => {
  const { answer, arrive } = lateAnswer();
  const answers = [answer, {}];
  const { said, shell, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: {
      'GET /api/announcements/': ['Inspection', 'Update'].map((title) => ({ _id: title, title, text: '' })),
      'PATCH /api/announcements/': () => answers.shift(),
    },
  });
  vi.spyOn(shell.dialogs, 'show').mockResolvedValue(undefined);
  show(<AnnouncementAdmin />);
  fireEvent.click(await screen.findByRole('button', { name: /delete: Inspection/ }));
  await act(settle);
  fireEvent.click(screen.getByRole('button', { name: /select/ }));
  await act(async () => {
    arrive(new RequestError(0));
    await settle();
  });
  expect([answers, said.mock.calls]).toEqual([[], []]);
  screen.getByRole('button', { name: /select/, pressed: true });
});

describe('the editor of a known announcement', () => {
  const PATH = 'GET /api/announcements/1';
  const stored: AnnouncementRecord = {
    _id: '1',
    title: 'Inspection',
    text: 'At noon',
    platforms: ['web'],
    start: '2026-12-28T08:00:00.000Z',
    inCall: true,
  };
  async function open() {
    const test = await testShell({
      user: { role: 'expert', hasAdminPrivileges: true },
      answers: { [PATH]: stored },
    });
    const close = vi.fn();
    test.show(<AnnouncementAdminDialog locals={{ id: '1' }} close={close} cancel={() => {}} />);
    const title = await screen.findByRole<HTMLInputElement>('textbox', { name: /label\.title/ });
    await act(settle);
    const type = (value: string) => fireEvent.change(title, { target: { value } });
    const save = async () => {
      await act(async () => {
        fireEvent.click(screen.getByText('general.button.save'));
        await settle();
      });
      return test.requests.flatMap(({ call, body }) => (call.startsWith('POST') ? [body] : []));
    };
    return { ...test, close, save, title, type };
  }

  it('keeps what a colleague has changed meanwhile', async () => {
    const { answers, close, save, type } = await open();
    type('Inspection of hall 2');
    const theirs = {
      text: 'At three',
      platforms: ['web', 'ios'],
      start: '2026-12-29T08:00:00.000Z',
      end: '2026-12-30T08:00:00.000Z',
    };
    answers[PATH] = { ...stored, ...theirs };
    expect(await save()).toMatchObject([{ ...theirs, title: 'Inspection of hall 2' }]);
    expect(close).toHaveBeenCalledOnce();
  });

  it('sends nothing when a colleague has deleted it, or has made it incomplete', async () => {
    const { answers, close, said, save, title, type } = await open();
    type('Mine');
    answers[PATH] = 404;
    expect(await save()).toEqual([]);
    answers[PATH] = { ...stored, start: undefined };
    expect(await save()).toEqual([]);
    const told = ['general.label.deletedMeanwhile', 'admin.announcement.error.startRequired'];
    expect(said.mock.calls.map(([{ text }]) => text)).toEqual(told);
    expect([title.value, close.mock.calls]).toEqual(['Mine', []]);
  });

  it('takes nothing while it is saved, which would be gone with it, and tells who may not save it', async () => {
    const { answers, said, save, title, type } = await open();
    const { answer, arrive } = lateAnswer();
    answers['POST /api/announcements'] = answer;
    type('Mine');
    await save();
    type('Later');
    expect(title.value).toBe('Mine');
    await act(async () => arrive(403));
    type('Later');
    expect(title.value).toBe('Later');
    expect(said.mock.calls).toEqual([[{ text: 'general.label.error.forbidden', type: 'error' }]]);
  });
});

describe('an announcement that is ended in the list', () => {
  const listed = { _id: '1', title: 'Old', text: 'Old', start: '2020-01-01T08:00:00.000Z', inCall: true };

  async function end(now: AnnouncementRecord, save?: () => RequestError) {
    const test = await testShell({
      user: { role: 'expert', hasAdminPrivileges: true },
      answers: { 'GET /api/announcements/': [listed], 'POST /api/announcements': save },
    });
    test.answers['GET /api/announcements/1'] = now;
    test.show(<AnnouncementAdmin />);
    return {
      ...test,
      async press() {
        fireEvent.click(await screen.findByText('admin.announcement.button.deactivate'));
        await act(settle);
      },
    };
  }

  it('keeps what a colleague has changed since the list was loaded', async () => {
    const { press, requests } = await end({ ...listed, text: 'New' });
    await press();
    const sent = requests.filter(({ call }) => call.startsWith('POST'));
    expect(sent).toMatchObject([{ body: { text: 'New', deactivate: true } }]);
  });

  it.each([
    ['has it', '2020-01-02T08:00:00.000Z', 'admin.announcement.label.deactivated'],
    ['does not have it', undefined, 'general.label.error'],
  ])('is told by what the server has when the answer got lost: it %s', async (_, ended, text) => {
    const { answers, press, said } = await end(listed, () => {
      answers['GET /api/announcements/1'] = { ...listed, end: ended };
      return new RequestError(0);
    });
    await press();
    expect(said.mock.calls).toMatchObject([[{ text }]]);
  });
});
