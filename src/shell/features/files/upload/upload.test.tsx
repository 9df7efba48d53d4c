// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';

import { RequestError } from '../../../../shared/requests/RequestError.ts';
import { lateAnswer } from '../../../core/fakes.ts';
import type { Situation } from '../../../testing.tsx';
import { createDragService } from '../dragService.ts';
import { chosen, doing, press, RULES, stored, testFiles } from '../testing.tsx';
import { Dropzone } from './Dropzone.tsx';
import './pageDrop.ts';
import { createUploader } from './uploader.ts';

afterEach(cleanup);

const UPLOAD = 'POST /api/files';

const carrying = (...files: File[]) => ({ dataTransfer: { files, types: ['Files'] } });

/** Starts with the page-wide drop listening, until the test ends. */
async function started(situation: Situation = {}) {
  const listening = vi.spyOn(document.body, 'addEventListener');
  const given = await testFiles(situation);
  given.shell.app.trigger('register');
  const dragService = given.shell.service(createDragService);
  listening.mockClear();
  given.shell.broadcasts.send('application:started');
  const listeners = [...listening.mock.calls];
  listening.mockRestore();
  onTestFinished(() => {
    for (const [name, listener] of listeners) document.body.removeEventListener(name, listener);
  });
  given.opened.mockReturnValue(true);
  const forms = () =>
    given.writes().map(({ body }) => (body instanceof FormData ? Object.fromEntries(body) : undefined));
  return { ...given, dragService, forms };
}

async function withArea(situation?: Situation, acceptedFiles = ['images', 'videos']) {
  const given = await started(situation);
  const on = { 'DROPZONE:UPLOAD:SUCCESS': vi.fn(), 'DROPZONE:CLOSED': vi.fn() };
  const area = { acceptedFiles, maxFiles: 3, params: { callID: 'c1' }, on };
  let shown!: ReturnType<typeof given.show>;
  const open = () => doing(() => (shown = given.show(<Dropzone isVisible url="/api/files" {...area} />)));
  await open();
  const drop = (...files: File[]) =>
    doing(() => fireEvent.drop(screen.getByText(/^Drop /), carrying(...files)));
  return { ...given, on, drop, open, remove: () => shown.unmount() };
}

test('the area sends each file once with its fields; refusals are named, and no success hides them', async () => {
  const answers = [new RequestError(422, 'FILE_IS_INFECTED'), {}];
  const { drop, forms, on, lastSaid } = await withArea({ answers: { [UPLOAD]: () => answers.shift() } });
  const [infected, good] = [chosen('bad.png', 'image/png'), chosen('good.png', 'image/png')];
  await drop(chosen('long.mp4', 'video/mp4', 3), chosen('none.png', 'image/png', 0), infected, good);

  expect(forms()).toEqual([infected, good].map((file) => ({ file, callID: 'c1' })));
  expect(on['DROPZONE:UPLOAD:SUCCESS']).toHaveBeenCalledOnce();
  expect(lastSaid()).toEqual({
    type: 'error',
    delay: 9000,
    text: 'long.mp4 is too large. Allowed are 2 MB.\nnone.png is empty.\nbad.png was refused because it holds a virus.',
  });
});

test('of many files with the same trouble one line tells the number', async () => {
  const { drop, lastSaid } = await withArea();
  const photos = Array.from({ length: 100 }, (_, number) => chosen(`${number + 1}.png`, 'image/png'));
  await drop(chosen('none.png', 'image/png', 0), ...photos);
  const text = 'none.png is empty.\n4.png (+96) could not be uploaded.';
  expect(lastSaid()).toMatchObject({ text, delay: 4500 });
});

test('of photos that arrive together the latest is told', async () => {
  const { drop, lastSaid } = await withArea();
  await drop(...['a', 'b', 'c'].map((name) => chosen(`${name}.png`, 'image/png')));
  expect(lastSaid()?.text).toBe('c.png was uploaded.');
});

const UPLOADED = 'pump.png was uploaded.';
const FAILED = 'pump.png could not be uploaded.';
const CUT = new RequestError(0);
const HOTSPOT_PAGE = '<html>Please sign in</html>';

/** The server has a photo "pump.png", and does with each further one what comes next. */
async function sendingPumps(...fates: { isStored: boolean; answer?: unknown; isLineLost?: boolean }[]) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const photos = [stored('pump.png', 'image/png')];
  const store = (_id: string) => photos[photos.push({ ...photos[0]!, _id }) - 1];
  const answers = {
    'GET /api/files/photos': () => (area.shell.line.isUp.get() ? [...photos] : CUT),
    [UPLOAD]() {
      const { isStored, answer, isLineLost } = fates.shift()!;
      const file = isStored && store(`upload ${fates.length}`);
      if (isLineLost) area.shell.app.trigger('disconnect');
      return answer ?? file;
    },
  };
  const area = await withArea({ answers });
  return {
    store,
    stored: () => photos.length - 1,
    ...area,
    /** Sends photos of these sizes; the answer is how many the server got so far, how many are said to be there, and the last news. */
    async send(...megabytes: number[]) {
      await area.drop(...megabytes.map((size) => chosen('pump.png', 'image/png', size)));
      await act(() => vi.advanceTimersByTimeAsync(20_000));
      const successes = area.on['DROPZONE:UPLOAD:SUCCESS'].mock.calls.length;
      return [area.forms().length, successes, area.lastSaid()?.text];
    },
  };
}

test.each([
  ['arrived before the line broke', true, CUT, [1, 1, UPLOADED]],
  ['arrived before the gateway lost patience', true, 504, [1, 1, UPLOADED]],
  ['never arrived', false, CUT, [1, 0, FAILED]],
  ['went to a hotspot', false, HOTSPOT_PAGE, [1, 0, FAILED]],
  ['was refused', false, 415, [1, 0, FAILED]],
])('a file that %s is told as what it is', async (_, isStored, answer, expected) => {
  const { send } = await sendingPumps({ isStored, answer });
  expect(await send(0.1)).toEqual(expected);
});

const LOST = { isStored: false, answer: CUT, isLineLost: true };
const STORED = { isStored: true };

test.each([
  ['never arrived', [LOST, { isStored: true }], [2, 1, UPLOADED]],
  ['arrived', [{ ...LOST, isStored: true }], [1, 1, UPLOADED]],
  ['is lost again, and then refused', [LOST, LOST, { isStored: false, answer: 415 }], [3, 0, FAILED]],
])('a file that %s when the line was lost waits for the next one', async (_, fates, expected) => {
  const { send, shell, lastSaid, forms, on } = await sendingPumps(...fates);
  expect(await send(0.1)).toEqual([1, 0, undefined]);
  for (const _next of fates) {
    expect([lastSaid(), screen.getAllByRole('progressbar').length]).toEqual([undefined, 1]);
    shell.app.trigger('register');
    await act(() => vi.advanceTimersByTimeAsync(20_000));
    if (lastSaid()) break;
  }
  const successes = on['DROPZONE:UPLOAD:SUCCESS'].mock.calls.length;
  expect([forms().length, successes, lastSaid()?.text]).toEqual(expected);
});

test.each([
  ['are there once each', [LOST, LOST, STORED, STORED], 2],
  // Nobody can tell which of them had arrived, so that one comes twice.
  ['never stand for one another', [{ ...LOST, isStored: true }, LOST, STORED, LOST, STORED], 3],
])('photos of one name that the lost line has cut %s', async (_, fates, count) => {
  const { send, shell, stored: there } = await sendingPumps(...fates);
  await send(0.1, 0.2);
  for (let line = 0; line < 2; line++) {
    shell.app.trigger('register');
    await act(() => vi.advanceTimersByTimeAsync(20_000));
  }
  expect([there(), screen.queryAllByRole('progressbar')]).toEqual([count, []]);
});

test.each(['its cross', 'a sign-out'])('what waits for the line is sent no more after %s', async (way) => {
  const { send, shell, forms, receive, on, open, remove, said } = await sendingPumps(LOST);
  await send(0.1);
  // Somebody leaves the page, and comes back to it.
  remove();
  await open();
  if (way === 'its cross') {
    await doing(() => fireEvent.click(screen.getByRole('button', { name: 'Stop the upload: pump.png' })));
    expect(said).toHaveBeenCalledExactlyOnceWith({ text: 'dialog.filemanager.upload.stop' });
  } else {
    receive('connection:logout', {});
    shell.auth.setCurrentUser({ _id: 'next', role: 'expert' });
    said.mockClear();
  }
  shell.app.trigger('register');
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  expect([forms().filter(Boolean).length, said.mock.calls.length]).toEqual([1, way === 'its cross' ? 1 : 0]);
  expect(on['DROPZONE:UPLOAD:SUCCESS']).not.toHaveBeenCalled();
  expect(dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true);
});

test('a file that arrives after it was called failed is not sent again; a further copy is', async () => {
  const { send, store } = await sendingPumps({ isStored: false, answer: CUT }, { isStored: true });
  expect(await send(0.1)).toEqual([1, 0, FAILED]);
  store('late');
  expect(await send(0.1)).toEqual([1, 1, UPLOADED]);
  expect(await send(0.1)).toEqual([2, 2, UPLOADED]);
});

test('what never arrived goes out again with one press', async () => {
  const { send, forms, lastSaid } = await sendingPumps({ isStored: false, answer: CUT }, STORED);
  expect(await send(0.1)).toEqual([1, 0, FAILED]);
  await doing(() => fireEvent.click(screen.getByRole('button', { name: 'Try again: pump.png' })));
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  expect([forms().length, lastSaid()?.text, screen.queryAllByRole('listitem')]).toEqual([2, UPLOADED, []]);
});

test.each([
  ['never arrived', [], 'The upload failed - pump.png'],
  ['may have arrived', CUT, expect.stringMatching(/^pump.png: .* may have been done/)],
])('a file that was dropped on the page and %s is told as such', async (_, photos, text) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { forms, lastSaid, opened } = await started({
    answers: { 'GET /api/files/photos': photos, [UPLOAD]: CUT },
  });
  fireEvent.drop(document.body, carrying(chosen('pump.png', 'image/png')));
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  expect([forms().length, lastSaid()?.text, opened.mock.calls]).toEqual([1, text, []]);
});

test('a file comes once though the first list of what is there got lost, too', async () => {
  const { answers, send } = await sendingPumps({ isStored: true, answer: CUT });
  const photos = answers['GET /api/files/photos'] as () => unknown;
  answers['GET /api/files/photos'] = vi.fn(photos).mockReturnValueOnce(CUT);
  expect(await send(0.1)).toEqual([1, 1, UPLOADED]);
});

test('a file that may have arrived is not called failed', async () => {
  const { answers, send } = await sendingPumps({ isStored: true, answer: CUT });
  answers['GET /api/files/photos'] = CUT;
  expect(await send(0.1)).toEqual([1, 0, expect.stringMatching(/^pump.png: .* may have been done/)]);
});

test('a file that has reached one call is still sent to another', async () => {
  const { forms, send, shell, store } = await sendingPumps(
    { isStored: false, answer: CUT },
    { isStored: true },
  );
  expect(await send(0.1)).toEqual([1, 0, FAILED]);
  store('late');
  const { upload } = shell.ofSignIn().own(createUploader);
  await upload(chosen('pump.png', 'image/png', 0.1), { url: '/api/files', params: { callID: 'c2' } });
  expect(forms().map((form) => form?.callID)).toEqual(['c1', 'c2']);
});

test('a file is sent again though the list of what is there takes long', async () => {
  const { forms, shell } = await sendingPumps({ isStored: false, answer: CUT }, { isStored: true });
  const { upload } = shell.ofSignIn().own(createUploader);
  const send = () => upload(chosen('pump.png', 'image/png', 0.1), { url: '/api/files' });
  const lost = expect(send()).rejects.toBe(CUT);
  await vi.advanceTimersByTimeAsync(20_000);
  await lost;
  const limit = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.abort());
  onTestFinished(() => limit.mockRestore());
  await send();
  expect(forms()).toHaveLength(2);
});

test('of two photos with one name, the one that arrived does not stand for both', async () => {
  const lost = { isStored: false, answer: CUT };
  const { send } = await sendingPumps({ isStored: true, answer: CUT }, lost);
  expect(await send(0.1, 0.2)).toEqual([2, 0, FAILED]);
});

test('the area takes no more than its number; what it took arrives though it closes, and a reload asks', async () => {
  const { answer, arrive } = lateAnswer();
  const { shell, drop, forms, on, lastSaid, remove } = await withArea({
    answers: { [UPLOAD]: () => answer },
  });
  await drop(...[1, 2, 3, 4].map((number) => chosen(`${number}.mp4`, 'video/mp4')));
  expect(screen.getAllByRole('progressbar')).toHaveLength(3);

  const isAskedBeforeReload = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await press('general.button.close');
  expect([on['DROPZONE:CLOSED'].mock.calls.length, isAskedBeforeReload()]).toEqual([1, true]);
  await doing(() => arrive({}));
  expect([forms().length, lastSaid()?.text]).toEqual([3, '4.mp4 could not be uploaded.']);
  expect(on['DROPZONE:UPLOAD:SUCCESS']).toHaveBeenCalledTimes(3);
  expect(isAskedBeforeReload()).toBe(false);

  expect(shell.app.state.inIntent).toBe(true);
  remove();
  expect(shell.app.state.inIntent).toBe(false);
});

test('files that wait when somebody is signed out go to nobody, and the next person hears nothing of them', async () => {
  const { answer, arrive } = lateAnswer();
  const { shell, drop, forms, on, receive, said } = await withArea({ answers: { [UPLOAD]: () => answer } });
  await drop(...[1, 2, 3].map((number) => chosen(`${number}.mp4`, 'video/mp4')));
  await doing(() => receive('connection:logout', {}));
  shell.auth.setCurrentUser({ _id: 'next', role: 'expert' });
  said.mockClear();
  await doing(() => arrive({}));
  expect([forms().filter(Boolean).length, said.mock.calls]).toEqual([2, []]);
  expect(on['DROPZONE:UPLOAD:SUCCESS']).not.toHaveBeenCalled();
  expect(dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true);
});

test.each([
  ['the rules do not come', { 'GET /api/files/config': 500 }, ['images']],
  ['they lack a category', {}, ['images', 'sounds']],
])('the area closes with an error when %s', async (_, answers, categories) => {
  const { on, lastSaid } = await withArea({ answers }, categories);
  expect(lastSaid()).toEqual({ text: 'general.label.error', type: 'error' });
  expect(on['DROPZONE:CLOSED']).toHaveBeenCalledOnce();
});

test('files dropped on the page are stored one by one and open their lists; the others say why not', async () => {
  const { forms, opened, lastSaid } = await started();
  // Browsers know no type for the second.
  const files = [chosen('a.pdf', 'application/pdf'), chosen('b.stp', '')];
  const refused = [chosen('c.html', 'text/html'), chosen('d.png', 'image/png', 1.5)];

  fireEvent.dragEnter(document.body, carrying());
  const overlay = (await screen.findByText('image/png')).closest('.drag-service-wrapper')!;
  expect(overlay.textContent).not.toContain('audio/ogg');
  fireEvent.drop(overlay, carrying(...refused, ...files));
  expect(overlay.isConnected).toBe(false);

  await waitFor(() => expect(opened).toHaveBeenCalledTimes(2));
  expect(opened.mock.calls).toEqual([
    ['FILE_MANAGER', { openView: 'documents' }, true],
    ['CAD_MANAGER', undefined, true],
  ]);
  expect(forms()).toEqual(files.map((file) => ({ file, fileName: file.name })));
  expect(lastSaid()?.text).toBe(
    'c.html is of a kind that is not supported - text/html\nd.png is too large. Allowed are 1 MB.',
  );
});

test('a drop never leaves the page, and counts once somebody is signed in and nothing blocks it', async () => {
  const { shell, dragService, forms, opened, lastSaid, goTo } = await started({
    user: {},
    features: ['CONTACTS'],
    answers: { [UPLOAD]: 500 },
  });
  const isLeftToBrowser = () => fireEvent.drop(document.body, carrying(chosen('a.png', 'image/png')));
  expect([isLeftToBrowser(), lastSaid()]).toEqual([false, undefined]);

  shell.auth.setCurrentUser({ _id: 'me', role: 'expert' });
  dragService.block();
  expect([isLeftToBrowser(), lastSaid()?.text]).toEqual([false, 'services.dragservice.notpossible']);

  await goTo('CONTACTS');
  isLeftToBrowser();
  await waitFor(() => expect(lastSaid()?.text).toBe('The upload failed - a.png'));
  expect(forms()).toHaveLength(1);
  expect(opened).not.toHaveBeenCalled();
});

test('a file whose drop still waits for the server when the next person signs in is not theirs', async () => {
  const { answer, arrive } = lateAnswer();
  const { forms, receive, said, shell } = await started({
    answers: { 'GET /api/files/config': () => answer },
  });
  const isPageLeft = () => dispatchEvent(new Event('beforeunload', { cancelable: true }));
  fireEvent.drop(document.body, carrying(chosen('a.png', 'image/png')));
  await waitFor(() => expect(isPageLeft()).toBe(false));
  fireEvent.drop(document.body, carrying(chosen('b.png', 'image/png')));
  // The sign-in ends before the second file could be sent.
  receive('connection:logout', {});
  shell.auth.setCurrentUser({ _id: 'next', role: 'expert' });
  said.mockClear();
  await doing(() => arrive(RULES));
  await waitFor(() => expect(isPageLeft()).toBe(true));
  expect([forms().filter(Boolean), said.mock.calls]).toEqual([[], []]);
});

test('the phone apps have no page-wide drop', async () => {
  await started({ platform: { androidApp: true } });
  expect(fireEvent.drop(document.body, carrying(chosen('a.png', 'image/png')))).toBe(true);
});
