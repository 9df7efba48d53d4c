// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { state } from '../../../shared/state.ts';
import { KitContext, plainKit } from '../../../ui/kit.ts';
import { loadPart } from '../../../ui/lazyPart.tsx';
import { lateAnswer, settle } from '../../core/fakes.ts';
import { Themed } from '../../frame/hosts/DialogHost.tsx';
import type { Situation } from '../../testing.tsx';
import { createPdfviewerService } from '../collaboration/viewers/syncService.ts';
import { createFilemanagerService } from './filemanagerService.ts';
import plugin from './plugin.ts';
import { Player } from './preview/PreviewFrame.tsx';
import { doing, press, stored, testFiles } from './testing.tsx';

beforeAll(() => Promise.all([loadPart(Themed), loadPart(plugin.dialogs.FILE_MANAGER)]), 60_000);
afterEach(cleanup);

const PHOTOS = 'GET /api/files/photos';
const DOCUMENTS = 'GET /api/files/documents';
const CONTACTS = 'GET /api/users/me/contacts';

const photo = (name: string, metadata = {}) => stored(name, 'image/png', metadata);
const tiles = () => [...document.querySelectorAll<HTMLElement>('.media-tile-area')].map(({ title }) => title);

async function manager(situation: Situation, openView?: string) {
  const given = await testFiles(situation);
  const open = (view?: string) =>
    doing(() => given.shell.feature.open('FILE_MANAGER', view ? { openView: view } : undefined, true));
  await open(openView);
  return { ...given, open };
}

async function choose(filename: string, ...entries: string[]) {
  await press(`More for ${filename}`);
  for (const entry of entries) await press(entry, 'menuitem');
}

test('photos come in pages from the newest on, and a filter begins with its first', async () => {
  const photos = Array.from({ length: 200 }, (_, day) => ({
    ...photo(`p${day}`, day % 2 ? { callID: 'c1' } : {}),
    uploadDate: new Date(2024, 0, day + 1).toISOString(),
  }));
  await manager({ answers: { [PHOTOS]: photos } });
  const shown = () => [tiles().length, tiles()[0], tiles().at(-1)];
  const scrollTo = (scrollTop: number) =>
    fireEvent.scroll(document.querySelector('.infinite-scroll')!, { target: { scrollTop } });

  expect(shown()).toEqual([80, 'p199', 'p120']);
  scrollTo(0);
  expect(shown()).toEqual([160, 'p199', 'p40']);
  for (const place of [-100, 0]) scrollTo(place);
  expect(shown()).toEqual([200, 'p199', 'p0']);
  expect(document.querySelector('.infinite-scroll')?.children).toHaveLength(1);

  fireEvent.click(screen.getByText('Filter'));
  fireEvent.click(screen.getByText('My Photos'));
  expect(shown()).toEqual([80, 'p198', 'p40']);
}, 30_000);

test('a late list never shows in another view; a failed one says so and can be asked again, and is when the line is back', async () => {
  const { answer, arrive } = lateAnswer();
  const { answers, shell } = await manager({ answers: { [PHOTOS]: () => answer, [DOCUMENTS]: 500 } });
  await press('Kinds of file');
  await press('Documents');
  await doing(() => arrive([photo('late.png')]));
  expect(screen.getByRole('status').textContent).toContain('Your files could not be loaded.');

  Object.assign(answers, {
    [DOCUMENTS]: [{ _id: 'bare' }, null, stored('<b>Plan</b>.docx', 'application/msword')],
  });
  await press('general.button.tryAgain');
  expect(screen.getAllByRole('listitem')).toHaveLength(2);
  for (const value of ['WORD', 'PLAN']) {
    fireEvent.change(screen.getByRole('searchbox'), { target: { value } });
    expect(screen.getByRole('listitem').textContent).toContain('<b>Plan</b>.docxType: doc');
  }

  Object.assign(answers, { [DOCUMENTS]: [stored('New plan.docx', 'application/msword')] });
  await doing(() => shell.app.trigger('register'));
  expect(screen.getByRole('listitem').textContent).toContain('New plan.docx');
});

test.each([
  ['tells no more than its name', { _id: 'a.png', filename: 'a.png' }],
  ['knows it by another address only', 404],
])('a share keeps those who have the file where the server %s', async (_, information) => {
  const contacts = ['Lea', 'Kim'].map((name) => ({ _id: name.toLowerCase(), name }));
  const { writes } = await manager({
    answers: {
      [PHOTOS]: [photo('a.png', { sharedWith: ['kim'] })],
      [CONTACTS]: contacts,
      'GET /api/files/info/a.png': information,
      'PUT /api/files/a.png': {},
    },
  });
  await choose('a.png', 'Share', 'With contacts');
  await press('Lea', 'checkbox');
  await press('Share');
  expect(writes()).toMatchObject([{ body: { metadata: { sharedWith: ['kim', 'lea'] } } }]);
});

test('a share leaves the file with the members of its call who are no contacts', async () => {
  const { writes } = await manager({
    answers: {
      [PHOTOS]: [photo('a.png', { callID: 'c1', sharedWith: ['customer'] })],
      [CONTACTS]: [{ _id: 'lea', name: 'Lea' }],
      'PUT /api/files/a.png': {},
    },
  });
  await choose('a.png', 'Share', 'With contacts');
  await press('Lea', 'checkbox');
  await press('Share');
  expect(writes()).toMatchObject([{ body: { metadata: { sharedWith: ['customer', 'lea'] } } }]);
});

test('a failed share stays open and changes nothing; the next try writes the whole record', async () => {
  const file = photo('a.png', { sharedWith: ['kim'] });
  const contacts = ['Lea', 'Kim'].map((name) => ({ _id: name.toLowerCase(), name }));
  const { answers, writes, lastSaid, requests } = await manager({
    answers: { [PHOTOS]: [file], [CONTACTS]: [null, ...contacts], 'PUT /api/files/a.png': 500 },
  });
  await choose('a.png', 'Share', 'With contacts');
  await press('Lea', 'checkbox');
  await press('Kim', 'checkbox');
  await press('Share');
  expect([lastSaid()?.type, file.metadata?.sharedWith]).toEqual(['error', ['kim']]);
  Object.assign(answers, { 'PUT /api/files/a.png': 404 });
  await press('Share');
  expect(lastSaid()?.text).toBe('general.label.deletedMeanwhile');

  Object.assign(answers, { 'PUT /api/files/a.png': {} });
  await press('Share');
  expect(writes().at(-1)?.body).toEqual(photo('a.png', { sharedWith: ['lea'] }));
  expect(screen.queryByRole('checkbox')).toBeNull();
  expect(requests.at(-1)?.call).toBe(PHOTOS);
});

test.each([
  ['goes out again once the line is back', ['kim'], 2],
  ['waits for its person where others have changed the shares', [], 1],
])('a share that the line has swallowed %s', async (_, sharedWith, times) => {
  const contacts = ['Lea', 'Kim'].map((name) => ({ _id: name.toLowerCase(), name }));
  const info = 'GET /api/files/info/a.png';
  const put = 'PUT /api/files/a.png';
  const { answers, shell, writes } = await manager({
    answers: {
      [PHOTOS]: [photo('a.png', { sharedWith: ['kim'] })],
      [CONTACTS]: contacts,
      [info]: photo('a.png', { sharedWith: ['kim'] }),
      [put]() {
        shell.app.trigger('disconnect');
        return new RequestError(0);
      },
    },
  });
  shell.app.trigger('register');
  await choose('a.png', 'Share', 'With contacts');
  await press('Lea', 'checkbox');
  await press('Share');
  Object.assign(answers, { [put]: {}, [info]: photo('a.png', { sharedWith }) });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await doing(() => shell.app.trigger('register'));
  await act(() => vi.advanceTimersByTimeAsync(10_000).then(settle));
  expect(writes()).toHaveLength(times);
  expect(screen.queryAllByRole('checkbox')).toHaveLength(times === 2 ? 0 : 2);
});

test('a share brings nobody back who has removed the file since the list was loaded, and takes no ticks on its way', async () => {
  const contacts = ['Lea', 'Kim', 'Max'].map((name) => ({ _id: name.toLowerCase(), name }));
  const { answer, arrive } = lateAnswer();
  const { writes } = await manager({
    answers: {
      [PHOTOS]: [photo('a.png', { sharedWith: ['kim', 'max'] })],
      [CONTACTS]: contacts,
      'GET /api/files/info/a.png': photo('a.png', { sharedWith: ['max'] }),
      'PUT /api/files/a.png': answer,
    },
  });
  await choose('a.png', 'Share', 'With contacts');
  await press('Lea', 'checkbox');
  await press('Share');
  await press('Max', 'checkbox');
  expect(screen.getByRole<HTMLInputElement>('checkbox', { name: 'Max' }).checked).toBe(true);
  expect(writes()).toMatchObject([{ body: { metadata: { sharedWith: ['max', 'lea'] } } }]);
  await doing(() => arrive({}));
});

test('a file is deleted without a complaint although the answer got lost', async () => {
  const request = 'DELETE /api/files/a.png';
  const { answers, said } = await manager({ answers: { [PHOTOS]: [photo('a.png')] } });
  answers[request] = () => {
    answers[request] = {};
    return new RequestError(0);
  };
  await choose('a.png', 'Delete');
  await press('Delete');
  expect(said.mock.calls).toEqual([]);
});

test('a file leaves the list once it is deleted, though its preview has closed with the answer', async () => {
  const { answer, arrive } = lateAnswer();
  const { answers } = await manager({
    answers: { [PHOTOS]: [photo('a.png')], 'DELETE /api/files/a.png': answer },
  });
  await press('a.png, Mine');
  await press('Delete');
  await press('Delete file', 'menuitem');
  await press('Delete');
  answers[PHOTOS] = [];
  expect(screen.getByRole('listitem')).toBeDefined();
  await doing(() => arrive({}));
  expect(screen.queryByRole('listitem')).toBeNull();
});

test('deleting a thumbnail deletes its photo, or itself where that is not listed; a failure is told', async () => {
  const photos = [photo('base'), photo('small', { baseFile: 'base' }), photo('orphan', { baseFile: 'gone' })];
  const { writes, lastSaid } = await manager({
    answers: { [PHOTOS]: photos, 'DELETE /api/files/orphan': 500 },
  });
  for (const name of ['small', 'orphan']) {
    await choose(name, 'Delete');
    await press('Delete');
  }
  expect(writes().map(({ call }) => call)).toEqual(['DELETE /api/files/base', 'DELETE /api/files/orphan']);
  expect(lastSaid()).toEqual({ text: 'general.label.errorDuringDeletion', type: 'error' });
});

test.each([
  ['me', true, 'Delete file', 'Delete', '', 'deleted'],
  ['other', true, 'Remove from the call', 'Remove from the call', 'referencedFile/', 'dereferenced'],
  ['other', false, 'Remove from my files', 'Remove', 'sharedFile/', undefined],
])(
  'the preview of a file of %s (in its call: %s) offers "%s"',
  async (owner, callReference, entry, answer, path, result) => {
    const { shell, writes } = await testFiles();
    const onHidden = vi.fn();
    const file = photo('a.png', { owner, callID: 'c1' });
    await doing(() =>
      shell.service(createFilemanagerService).showPreview({ file, callReference }, true, onHidden),
    );
    await press('Delete');
    await press(entry, 'menuitem');
    await press('Cancel');
    expect(onHidden).not.toHaveBeenCalled();

    await press('Delete');
    await press(entry, 'menuitem');
    expect(screen.queryByText(/belongs to a call/) === null).toBe(result === 'dereferenced');
    await press(answer);
    expect([writes()[0]?.call, onHidden.mock.calls]).toEqual([`DELETE /api/files/${path}a.png`, [[result]]]);
  },
);

test.each([
  [404, 'This file was deleted, or is no longer shared with you.', 'dialog.filemanager.preview.error.gone'],
  [500, 'This picture could not be loaded.', 'general.label.error'],
])(
  'a picture that does not load, of which the server says %j: "%s"',
  async (answer, text, saidOfDownload) => {
    const { shell, lastSaid } = await testFiles({
      answers: { 'GET /api/files/info/a.png': answer, 'GET /api/files/get/a.png': answer },
    });
    await doing(() => shell.service(createFilemanagerService).showPreview({ file: photo('a.png') }, true));
    await doing(() => fireEvent.error(screen.getByRole('img', { name: 'a.png' })));
    screen.getByText(text);
    await press('Download');
    expect(lastSaid()).toEqual({ text: saidOfDownload, type: 'error' });
  },
);

test("files are shared into a call once the server has agreed, and the call's end closes every dialog", async () => {
  const share = 'POST /api/files/sharedFileInCall/c1/a.png';
  const plan = stored('plan.pdf', 'application/pdf');
  const { shell, answers, enterCall, open, lastSaid } = await manager({
    page: 'conference',
    answers: { [PHOTOS]: [photo('a.png')], [DOCUMENTS]: [plan], [CONTACTS]: [], [share]: 403 },
  });
  shell.app.trigger('register');
  await enterCall('c1');
  const start = vi.spyOn(shell.callControl, 'startModule');
  const sync = vi.spyOn(shell.service(createPdfviewerService), 'sync').mockReturnValue();

  await open('documents');
  await choose('plan.pdf', 'Share', 'In the call');
  expect(sync).toHaveBeenCalledWith(expect.objectContaining({ _id: 'plan.pdf' }), 'c1');

  await open('photos');
  expect(shell.dialogs.open.get()).toHaveLength(1);
  await choose('a.png', 'Share', 'In the call');
  expect([lastSaid()?.type, start.mock.calls]).toEqual(['error', []]);
  // The line dies just then.
  answers[share] = () => {
    answers[share] = {};
    return new RequestError(0);
  };
  await choose('a.png', 'Share', 'In the call');
  expect(start.mock.calls).toEqual([['whiteboard', { data: expect.stringContaining(share.slice(5)) }]]);

  await press('a.png, Mine');
  await press('Share');
  await press('Share with contacts', 'menuitem');
  await screen.findByText('No contact was found.');
  await doing(() => shell.broadcasts.send('callControl:callEnded', 'callEnded'));
  expect(shell.dialogs.open.get()).toEqual([]);
});

test('a phone that is locked over the list of files sleeps, and one on which files are chosen to upload does not', async () => {
  const { shell } = await manager({ answers: { [PHOTOS]: [] } });
  const { state } = shell.app;
  const found = [state.inIntent];
  for (const name of ['Upload files', 'general.button.close']) {
    await press(name);
    found.push(state.inIntent);
  }
  expect(found).toEqual([false, true, false]);
});

test('a double click opens a file once', async () => {
  const { shell } = await manager({ answers: { [PHOTOS]: [photo('a.png')] } });
  const tile = screen.getByRole('button', { name: 'a.png, Mine' });
  await doing(() => [1, 2].forEach((detail) => fireEvent.click(tile, { detail })));
  expect(shell.dialogs.open.get()).toHaveLength(2);
});

test('a video that broke off with the line goes on there once that is back', async () => {
  const { show } = await testFiles();
  const isLineUp = state(false);
  show(
    <KitContext value={{ ...plainKit, isLineUp }}>
      <Player media="a.webm" name="a.webm" file={stored('a.webm', 'video/webm')} />
    </KitContext>,
  );
  const player = () => document.querySelector('video')!;
  player().currentTime = 60;
  fireEvent.error(player());
  act(() => isLineUp.set(true));
  expect(player().currentTime).toBe(60);
});

test('an iPhone is told that it cannot play WebM', async () => {
  const answers = { 'GET /api/files/videos': [stored('a.webm', 'video/webm')] };
  const { shell, lastSaid } = await manager({ answers, platform: { iOS: true } }, 'videos');
  await press('a.webm, Mine');
  expect([lastSaid()?.text, shell.dialogs.open.get().length]).toEqual([
    'dialog.filemanager.videos.error.unsupported',
    1,
  ]);
});
