// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen, within } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { StoredCallEntry } from '../../../protocol/callRecords.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import type { Platform } from '../../core/platform.ts';
import { testShell, type Situation } from '../../testing.tsx';
import en from '../../texts/en.json';
import CallHistoryDialog from './CallHistoryDialog.tsx';
import plugin from './plugin.ts';

const ME = { _id: 'me', email: 'me@x.de', role: 'expert' } as const;
const FREE = { exists: true, editor: null };
const HELD = { exists: true, editor: 'you@x.de' };
const LOCK = 'GET /api/callControl/c/edit';
const FILTERED = 'GET /api/callControl/filteredCalls';
const searchFor = (text: string, status = 'Show+all') =>
  `${FILTERED}?dateFrom=&dateTo=&knowledgebase=Show+all&participant=&searchText=${text}&status=${status}&team=`;

const callOf = (callID: string, day = 1): StoredCallEntry => ({
  _id: callID,
  callID,
  title: `Call ${callID}`,
  owner: { _id: 'me', email: 'me@x.de' },
  startDate: new Date(2024, 0, day, 10).toISOString(),
  endDate: new Date(2024, 0, day, 11).toISOString(),
  tags: ['pump'],
});

const pass = (time = 0) => act(() => vi.advanceTimersByTimeAsync(time).then(settle));
const button = (name: string | RegExp) => screen.getByRole('button', { name });
const shown = () => screen.queryByRole('heading', { level: 3 })?.textContent;
const highlighted = () => screen.queryByRole('button', { current: true })?.querySelector('b')?.textContent;
const titleField = () => screen.queryByRole<HTMLInputElement>('textbox', { name: 'Title' });

async function press(name: string | RegExp) {
  fireEvent.click(button(name));
  await pass();
}

async function open(situation: Situation = {}, calls = [callOf('a'), callOf('b', 2), callOf('c', 3)]) {
  const own = calls.flatMap((call) => [
    [`GET /api/callControl/${call.callID}`, call],
    [`GET /api/callControl/${call.callID}/edit`, FREE],
  ]);
  const answers = { 'GET /api/callControl': calls, ...Object.fromEntries(own), ...situation.answers };
  const made = await testShell({ user: ME, tables: { en }, ...situation, answers });
  made.shell.app.trigger('register');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const close = vi.fn();
  const { unmount } = made.show(<CallHistoryDialog locals={{}} close={close} cancel={() => {}} />);
  await pass();
  const question = () =>
    made.shell.dialogs.open.get().at(-1)?.content.props as {
      locals: { title: string };
      close(): void;
      cancel(): void;
    };
  return {
    ...made,
    close,
    unmount,
    question,
    async answer(how: 'close' | 'cancel') {
      question()[how]();
      await pass();
    },
    written: () => made.requests.filter(({ call }) => call.startsWith('POST')).map(({ body }) => body),
    searches: () => made.requests.map(({ call }) => call).filter((call) => call.startsWith(FILTERED)),
  };
}

async function editing(situation?: Situation) {
  const history = await open(situation);
  await press('Edit');
  fireEvent.change(titleField()!, { target: { value: 'Typed' } });
  history.requests.length = 0;
  return history;
}

beforeEach(() => void vi.stubGlobal('innerWidth', 1280));
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('the latest pick wins, and after a failed one the highlight goes back', async () => {
  const [record, photos] = [lateAnswer(), lateAnswer()];
  const { answers, said } = await open({ answers: { 'GET /api/files/callphotos/c': photos.answer } });
  expect([shown(), highlighted()]).toEqual(['Call c', 'Call c']);
  answers['GET /api/callControl/b'] = record.answer;
  await press(/^Call b/);
  expect([shown(), highlighted()]).toEqual([undefined, 'Call b']);
  await press(/^Call a/);
  record.arrive(callOf('b'));
  photos.arrive([{ _id: 'p', filename: 'thumb_c', contentType: 'image/png' }]);
  fireEvent.click(screen.getByRole('tab', { name: 'Media' }));
  await pass();
  expect([shown(), highlighted()]).toEqual(['Call a', 'Call a']);
  expect(screen.getByRole('tabpanel').textContent).toContain('No pictures.');

  answers['GET /api/callControl/b'] = 500;
  await press(/^Call b/);
  expect([shown(), highlighted()]).toEqual(['Call a', 'Call a']);
  expect(said).toHaveBeenCalledWith({ text: 'dialog.callhistory.error.call', type: 'error' });
});

test('a call that others have deleted leaves the list when it is picked', async () => {
  const { said } = await open({ answers: { 'GET /api/callControl/b': 404 } });
  await press(/^Call b/);
  expect([highlighted(), screen.queryByRole('button', { name: /^Call b/ })]).toEqual(['Call c', null]);
  expect(said.mock.calls).toEqual([[{ text: 'general.label.deletedMeanwhile', type: 'error' }]]);
});

test.each([
  ['has ended', FREE],
  ['cannot be told any more', 500],
])(
  'who edits the call that is open stays in sight while a new list comes, until that %s',
  async (_, lock) => {
    const { answers } = await open({ answers: { [LOCK]: HELD, 'POST /api/callControl/c': {} } });
    const { answer, arrive } = lateAnswer();
    Object.assign(answers, { [LOCK]: answer, [searchFor('')]: [callOf('c', 3)] });
    await press('Solved');
    expect(screen.queryByText(/you@x.de/)).not.toBeNull();
    arrive(lock);
    await pass();
    expect(screen.queryByText(/you@x.de/)).toBeNull();
  },
);

test.each([
  ['stands once', 's'],
  ['that is its own thumbnail does so, too', 'p'],
])('a photo named "thumb screw" %s among the media of its call', async (_, id) => {
  const photo = { _id: 'p', filename: 'thumb screw.png', contentType: 'image/png' };
  const small = { ...photo, _id: id, filename: 'thumb_thumb screw.png', metadata: { baseFile: 'p' } };
  await open({ answers: { 'GET /api/files/callphotos/c': [photo, small] } });
  fireEvent.click(screen.getByRole('tab', { name: 'Media' }));
  expect(screen.getAllByRole('button', { name: /^thumb screw/ })).toHaveLength(1);
});

test('a record with next to nothing shows what it has, and a failed list says so', async () => {
  const odd = { _id: 'x', callID: 'x', owner: { _id: 'you', email: 'you@x.de' }, startDate: 'never' };
  const { answers } = await open({ answers: { 'GET /api/callControl': 503 } }, [odd]);
  expect(screen.getByText('The calls could not be loaded.')).toBeDefined();
  answers['GET /api/callControl'] = [null, odd];
  await press('general.button.tryAgain');
  expect(screen.getByRole('tabpanel').textContent).toContain('Duration:Not known');
  fireEvent.click(screen.getByRole('tab', { name: 'Participants' }));
  expect(screen.getByRole('tabpanel').textContent).toContain('you@x.deStarted the call');
});

test('a customer without a name is one in the reader’s language, as member and in the chat', async () => {
  const from = 'Unregistered User';
  const participants = [{ id: '123456789', name: from }];
  await open({}, [
    { ...callOf('a'), participants, chatMessages: [{ from, chatMessage: 'It leaks', date: '' }] },
  ]);
  for (const [tab, text] of [
    ['Participants', 'Unregistered user123456789'],
    ['Chat', 'Unregistered user: It leaks'],
  ] as const) {
    fireEvent.click(screen.getByRole('tab', { name: tab }));
    expect(screen.getByRole('tabpanel').textContent).toContain(text);
  }
});

test('typing searches once after a pause, a tag adds its word, and a filter searches at once', async () => {
  const { searches } = await open();
  for (const value of ['o', 'oi', 'oil']) {
    fireEvent.change(screen.getByRole('searchbox'), { target: { value } });
    await pass(400);
  }
  await press('pump');
  await pass(999);
  expect(searches()).toEqual([]);
  await pass(1);
  await press('Filter');
  await press('Not solved');
  expect(searches()).toEqual([searchFor('oil+pump'), searchFor('oil+pump', 'Not+solved')]);
});

test('a call that is picked before the typed search begins stays open', async () => {
  const { answers } = await open();
  answers[searchFor('oil')] = [callOf('b', 2), callOf('c', 3)];
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: 'oil' } });
  await press(/^Call b/);
  await pass(1000);
  expect([screen.queryByRole('button', { name: /^Call a/ }), shown()]).toEqual([null, 'Call b']);
});

test('fifteen calls can be chosen for a PDF, whose link holds them in that order', async () => {
  await open(
    {},
    Array.from({ length: 16 }, (_, place) => callOf(String(place), place + 1)),
  );
  await press('Export');
  expect(screen.getByRole('menuitem', { name: /CSV/ }).getAttribute('href')).toMatch(/export\/csv\?$/);
  fireEvent.click(screen.getByRole('menuitem', { name: /PDF/ }));
  const [newest, ...others] = screen.getAllByRole<HTMLInputElement>('checkbox');
  for (const box of others.toReversed()) fireEvent.click(box);
  expect(newest?.disabled).toBe(true);
  const link = screen.getByRole<HTMLAnchorElement>('link', { name: 'Download' });
  expect(new URL(link.href).searchParams.get('calls')).toBe(
    JSON.stringify(others.map((_, place) => String(place))),
  );
  await press('Cancel');
  expect(screen.queryByRole('checkbox')).toBeNull();
});

test.each<[Partial<Platform>, string, string[]]>([
  [{ androidApp: true }, 'expert', ['Delete', 'Edit']],
  [{ iOSApp: true }, 'technician', []],
  [{ desktopApp: true }, 'technician', ['Export', 'Download']],
])('on %j the %s is offered %j', async (platform, role, offered) => {
  await open({ platform, user: { ...ME, role: role === 'expert' ? role : 'technician' } });
  const names = ['Export', 'Delete', 'Edit', 'Download'];
  expect(names.filter((name) => screen.queryByRole('button', { name }))).toEqual(offered);
});

test('saving writes only what was changed, over what others stored meanwhile', async () => {
  const { answers, written } = await editing();
  await pass(10_000);
  await press('Remove the tag pump');
  answers['GET /api/callControl/c'] = { ...callOf('c', 3), completed: true, location: 'Hall 2' };
  await press('Save');
  await pass(20_000);
  expect(written()).toMatchObject([
    { isNewEditDate: true },
    { isEditing: false },
    { title: 'Typed', tags: [], completed: true, location: 'Hall 2', owner: 'me' },
  ]);
  expect(titleField()).toBeNull();
});

test('a text that others have written in the same place meanwhile stays beside the own one', async () => {
  const { answers, written } = await editing();
  answers['GET /api/callControl/c'] = { ...callOf('c', 3), title: 'Theirs', long_description: 'Valve V7' };
  await press('Save');
  expect(written().at(-1)).toMatchObject({ title: 'Theirs', long_description: 'Typed\nValve V7' });
});

test('a save that failed though it was stored is written anew, and others keep their text', async () => {
  const { answers, written } = await editing();
  const record = 'GET /api/callControl/c';
  const theirs = { ...callOf('c', 3), title: 'Theirs', long_description: 'Valve V7' };
  answers[record] = theirs;
  answers['POST /api/callControl/c'] = () => (answers[record] = new RequestError(0));
  await press('Save');
  await pass(20_000);
  const lastEditDate = new Date().toISOString();
  answers[record] = { ...theirs, ...written().at(-2)!, lastEditor: ME.email, lastEditDate };
  answers['POST /api/callControl/c'] = {};
  fireEvent.change(titleField()!, { target: { value: 'Typed more' } });
  await press('Save');
  expect(written().at(-1)).toMatchObject({ title: 'Theirs', long_description: 'Typed more\nValve V7' });
});

test('nothing can be changed while a save runs, or it would vanish with the form', async () => {
  const { answers } = await editing();
  answers['GET /api/callControl/c/edit'] = new Promise(() => {});
  await press('Save');
  await press('Remove the tag pump');
  expect(screen.getByRole('button', { name: 'Remove the tag pump' })).toBeTruthy();
});

test('a failed save keeps the form and takes the lock again', async () => {
  const { said, written } = await editing({ answers: { 'POST /api/callControl/c': 500 } });
  await press('Save');
  expect([titleField()?.value, shown(), written().at(-1)]).toEqual(['Typed', 'Call c', { isEditing: true }]);
  expect(said.mock.calls).toEqual([[{ text: 'general.label.errorWhileSaving', type: 'error' }]]);
});

test("under another's lock nothing is written, and Cancel still leaves the form", async () => {
  const { answer, answers, question, written } = await editing();
  answers['GET /api/callControl/c/edit'] = HELD;
  await press('Save');
  expect(question().locals.title).toBe('you@x.de has begun to edit this call meanwhile');
  await answer('cancel');
  expect(titleField()?.value).toBe('Typed');
  await press('Cancel');
  await press('Edit');
  expect(question().locals.title).toBe('you@x.de is editing this call');
  expect([titleField(), written()]).toEqual([null, []]);
});

test('the lock stays until the user agrees to leave, and goes back with the dialog too', async () => {
  const { answer, close, unmount, written } = await editing();
  await press(/^Call a/);
  await answer('cancel');
  await press('general.button.close');
  await answer('cancel');
  expect([highlighted(), written(), close.mock.calls]).toEqual(['Call c', [], []]);
  await press(/^Call a/);
  await answer('close');
  expect([shown(), written()]).toEqual(['Call a', [{ isEditing: false }]]);

  await press('Edit');
  unmount();
  await pass();
  expect(written().slice(1)).toEqual([{ isEditing: true }, { isEditing: false }]);
});

test.each<[string, Situation['answers'], unknown[], string]>([
  ['is saved', {}, [{ isEditing: false }, { title: 'Typed' }], 'dialog.callhistory.text.successfullyUpdated'],
  ["under another's lock is not, and that is told", { [LOCK]: HELD }, [], 'general.label.errorWhileSaving'],
  ['of a call that is gone neither', { [LOCK]: { exists: false } }, [], 'general.label.deletedMeanwhile'],
])('what was typed when the call ends %s', async (_, changed, expected, text) => {
  const { answers, close, said, shell, unmount, written } = await editing();
  Object.assign(answers, changed);
  close.mockImplementation(unmount);
  act(() => shell.broadcasts.send('callControl:callEnded', 'callEnded'));
  await pass(20_000);
  expect(close).toHaveBeenCalledOnce();
  expect(written()).toMatchObject(expected);
  expect(said.mock.calls).toMatchObject([[{ text }]]);
});

test('what the form would refuse is left out when the call ends, and that is told', async () => {
  const { said, unmount, written } = await editing();
  fireEvent.change(screen.getByRole('textbox', { name: 'Location' }), { target: { value: 'x'.repeat(51) } });
  unmount();
  await pass();
  expect(written()).toEqual([{ isEditing: false }, expect.objectContaining({ title: 'Typed' })]);
  expect(written().at(-1)).not.toHaveProperty('location');
  expect(said.mock.lastCall).toMatchObject([{ text: 'general.label.errorWhileSaving' }]);
});

test('what was typed when the sign-in is lost is offered after the next one', async () => {
  const { answer, question, shell, unmount, written } = await editing({ plugins: [plugin] });
  fireEvent.change(screen.getByRole('textbox', { name: 'Location' }), { target: { value: 'Hall 3' } });
  await shell.auth.logout({ stays: true });
  unmount();
  await pass();
  shell.auth.setCurrentUser(ME);
  shell.app.trigger('register');
  await vi.waitFor(() => expect(question().locals).toMatchObject({ text: 'Typed\nHall 3\npump' }));
  await answer('close');
  expect(written().at(-1)).toMatchObject({ title: 'Typed', location: 'Hall 3', tags: ['pump'] });
  expect(shell.keptWork.names()).toEqual([]);
});

test.each([
  ['typed', false],
  ['being saved', true],
])('what was %s when a call closed the history, and got lost, is offered after it', async (_, isSaving) => {
  const { answer, answers, question, shell, unmount, written } = await editing({ plugins: [plugin] });
  const { answer: stored, arrive } = lateAnswer();
  answers['POST /api/callControl/c'] = stored;
  if (isSaving) await press('Save');
  unmount();
  arrive(Promise.reject(new RequestError(500)));
  await pass(20_000);
  answers['POST /api/callControl/c'] = {};
  shell.broadcasts.send('callControl:callEnded', 'callEnded');
  await vi.waitFor(() => expect(question().locals).toMatchObject({ text: 'Typed\npump' }));
  await answer('close');
  expect(written().at(-1)).toMatchObject({ title: 'Typed' });
  expect(shell.keptWork.names()).toEqual([]);
});

test('what was given up during a save that then fails is not offered later', async () => {
  const { answer, answers, close, shell, unmount } = await editing();
  close.mockImplementation(unmount);
  const { answer: stored, arrive } = lateAnswer();
  answers['POST /api/callControl/c'] = stored;
  await press('Save');
  await press('general.button.close');
  await answer('close');
  expect(close).toHaveBeenCalled();
  arrive(Promise.reject(new RequestError(500)));
  await pass(20_000);
  expect(shell.keptWork.names()).toEqual([]);
});

test('a reload asks about what was typed; what was then given up is not saved', async () => {
  const isAskedBeforeReload = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const { answer, close, unmount, written } = await editing();
  close.mockImplementation(unmount);
  expect(isAskedBeforeReload()).toBe(true);
  await press('general.button.close');
  await answer('close');
  await pass(20_000);
  expect([close.mock.calls.length, written()]).toEqual([1, [{ isEditing: false }]]);
  expect(isAskedBeforeReload()).toBe(false);
});

test('what was typed for a call that is gone stays until the form is left', async () => {
  const { answers, said, written } = await editing();
  answers[LOCK] = { exists: false };
  answers['GET /api/callControl'] = [callOf('a'), callOf('b', 2)];
  await press('Save');
  expect([titleField()?.value, said.mock.lastCall?.[0].text]).toEqual([
    'Typed',
    'general.label.deletedMeanwhile',
  ]);
  await press('Cancel');
  expect([shown(), titleField(), written()]).toEqual(['Call b', null, []]);
});

test.each([
  ['the form', 'Save', { title: 'Typed' }],
  ['the solved mark', 'Solved', { completed: true }],
])('%s is saved though the answer got lost, once the line is back', async (_, name, stored) => {
  const { answers, said } = await (name === 'Save' ? editing() : open());
  answers['POST /api/callControl/c'] = () => {
    answers['GET /api/callControl/c'] = new RequestError(0);
    return new RequestError(0);
  };
  await press(name);
  answers['GET /api/callControl/c'] = { ...callOf('c', 3), ...stored };
  await pass(1000);
  expect(said.mock.calls).toMatchObject([[{ text: 'dialog.callhistory.text.successfullyUpdated' }]]);
});

test.each([LOCK, 'POST /api/callControl/c/edit', 'GET /api/callControl/c', 'POST /api/callControl/c'])(
  '"Save" whose %s the line has swallowed is done once the line is back',
  async (request) => {
    const { answers, said, shell, written } = await editing();
    const answer = answers[request];
    answers[request] = () => {
      shell.app.trigger('disconnect');
      return new RequestError(0);
    };
    await press('Save');
    answers[request] = answer ?? {};
    await pass(60_000);
    expect([titleField()?.value, said.mock.calls]).toEqual(['Typed', []]);
    shell.app.trigger('register');
    await pass(10_000);
    expect(titleField()).toBeNull();
    expect(said.mock.calls).toMatchObject([[{ text: 'dialog.callhistory.text.successfullyUpdated' }]]);
    expect(written().at(-1)).toMatchObject({ title: 'Typed' });
  },
);

test.each([LOCK, 'POST /api/callControl/c/edit', 'GET /api/callControl/c'])(
  '"Edit" whose %s the line has swallowed opens the form once the line is back',
  async (request) => {
    const { answers, said, shell } = await open();
    const answer = answers[request];
    answers[request] = () => {
      shell.app.trigger('disconnect');
      return new RequestError(0);
    };
    await press('Edit');
    answers[request] = answer;
    await pass(60_000);
    expect(titleField()).toBeNull();
    shell.app.trigger('register');
    await pass();
    expect([titleField()?.value, said.mock.calls]).toEqual(['Call c', []]);
  },
);

test('"Cancel" beside a save that waits for the line only unlocks the call later', async () => {
  const { said, shell, written } = await editing();
  shell.app.trigger('disconnect');
  await press('Save');
  await press('Cancel');
  shell.app.trigger('register');
  await pass(20_000);
  expect([titleField(), written(), said.mock.calls]).toEqual([null, [{ isEditing: false }], []]);
});

test.each(['Edit', 'Delete'])('"%s" is given up when the history closes without a line', async (name) => {
  const { said, shell, unmount } = await open();
  shell.app.trigger('disconnect');
  await press(name);
  unmount();
  await pass();
  expect(said).not.toHaveBeenCalled();
});

test.each([
  ['Save', 'POST /api/callControl/c/edit', 403, 'dialog.callhistory.error.forbidden'],
  ['Delete', 'DELETE /api/callControl/deleteCall/c', 409, 'dialog.callhistory.error.running'],
])('%s says why it can never work', async (name, request, status, text) => {
  const running = { ...callOf('c', 3), endDate: null };
  const { answer, answers, said } = await (name === 'Save' ? editing() : open({}, [running]));
  answers[request] = status;
  await press(name);
  if (name === 'Delete') await answer('close');
  expect(said.mock.calls).toEqual([[{ text, type: 'error' }]]);
});

test('filters that were changed while a record was edited count once its form is closed', async () => {
  const { searches } = await editing();
  await press('Filter');
  await press('Not solved');
  expect(searches()).toEqual([]);
  await press('Cancel');
  expect(searches()).toMatchObject([expect.stringContaining('status=Not+solved')]);
});

test('a question about what is not saved goes when it is saved, and the history closes as wished', async () => {
  const { answers, close, shell } = await editing();
  const { answer, arrive } = lateAnswer();
  answers['POST /api/callControl/c'] = answer;
  await press('Save');
  await press('general.button.close');
  expect([shell.dialogs.isOpen(), close.mock.calls.length]).toEqual([true, 0]);
  arrive({});
  await pass();
  expect([shell.dialogs.isOpen(), close.mock.calls.length]).toEqual([false, 1]);
});

test('the solved mark rests for a second, and goes back when it was not stored', async () => {
  const write = lateAnswer();
  const { written } = await open({ answers: { 'POST /api/callControl/c': write.answer } });
  const isSolved = () =>
    within(screen.getByRole('article')).queryByRole('button', { pressed: true }) !== null;
  await press('Solved');
  await press('Solved');
  expect([isSolved(), written()]).toMatchObject([true, [{ completed: true }]]);
  write.arrive(500);
  await pass();
  expect(isSolved()).toBe(false);
});

test.each([false, true])(
  'whoever clears up keeps the filter, and goes on with the next call (marked as solved before: %s)',
  async (isSolved) => {
    const { answer, answers, searches } = await open();
    const unsolved = searchFor('', 'Not+solved');
    Object.assign(answers, { 'DELETE /api/callControl/deleteCall/b': {}, 'POST /api/callControl/b': {} });
    await press('Filter');
    answers[unsolved] = [callOf('a'), callOf('b', 2), callOf('c', 3)];
    await press('Not solved');
    await press('Filter');
    await press(/^Call b/);
    if (isSolved) {
      answers[unsolved] = [callOf('a'), callOf('c', 3)];
      await press('Solved');
    }
    await press('Delete');
    await answer('close');
    expect([shown(), searches().at(-1)]).toEqual(['Call a', unsolved]);
  },
);

test('a call is deleted although the answer got lost', async () => {
  const { answer, answers, said } = await open();
  const request = 'DELETE /api/callControl/deleteCall/c';
  answers[request] = () => {
    answers[request] = {};
    return new RequestError(0);
  };
  await press('Delete');
  await answer('close');
  expect(said.mock.calls).toMatchObject([[{ text: 'dialog.callhistory.text.successfullyDeleted' }]]);
});

test('deleting asks first, says when it failed, and its question ends with the history', async () => {
  const history = await open({ answers: { 'DELETE /api/callControl/deleteCall/c': 409 } });
  await press('Delete');
  await history.answer('close');
  expect(history.said).toHaveBeenCalledWith({ text: 'general.label.errorDuringDeletion', type: 'error' });

  await press('Delete');
  history.close.mockImplementation(history.unmount);
  act(() => history.shell.broadcasts.send('callControl:callEnded', 'callEnded'));
  expect(history.shell.dialogs.isOpen()).toBe(false);
});
