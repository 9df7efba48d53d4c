// @vitest-environment happy-dom
import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

import type { Instruction } from '../../../../protocol/instructions.ts';
import { keepBookmarks } from '../../../../ui/hooks/testing.ts';
import { meSlice } from '../../../app/user/userSlice.ts';
import { createInstructionLock } from '../lock.ts';
import { anInstruction, aQuestion, aStep, button, press, showScreen } from '../testing.tsx';
import { editorSlice } from './editorSlice.ts';
import InstructionEditor from './InstructionEditor.tsx';

vi.setConfig({ testTimeout: 30_000 });

const SAVE = 'POST instructions/valve';
const CHECK = 'POST instructions/checkTrainingProgress/valve';
const picture = (id: string) => ({ id, name: id, fileType: 'image' });
const editorOf = (id?: string) => (
  <InstructionEditor params={id ? { id } : {}} query={new URLSearchParams()} />
);

const type = (name: string, value: string) =>
  fireEvent.change(screen.getByRole('textbox', { name }), { target: { value } });
const retitle = (title: string) => type('Title of the instruction', title);

async function start(answers: Record<string, unknown>) {
  const notify = vi.fn();
  const shown = await showScreen(null, answers, { notify });
  const { widgetsStore, router } = shown.widgets;
  router.go('/editor');
  return {
    ...shown,
    notify,
    async open(id?: string) {
      shown.rerender(editorOf(id));
      await screen.findByRole('main', { hidden: true });
    },
    dispatch: (action: Parameters<typeof editorSlice.after>[1]) => act(() => widgetsStore.dispatch(action)),
    record: () => editorSlice.of(widgetsStore.getState()).instruction,
    isBack: () => waitFor(() => expect(router.path.get()).toBe('/instructions')),
    deleted: () => Object.keys(shown.sent).filter((request) => request.startsWith('DELETE')),
  };
}

async function edit(answers: Record<string, unknown>, stored: Partial<Instruction> = {}) {
  answers['POST instructions/valve/edit/'] = { ...anInstruction('Valve', stored), creator: 'eve' };
  const shown = await start(answers);
  await shown.widgets.service(createInstructionLock).acquire('valve');
  await shown.open('valve');
  return shown;
}

describe('a new instruction', () => {
  test('needs a title and a step, and is sent once with its ten fields', async () => {
    const { open, sent, isBack } = await start({ 'POST instructions/': {} });
    await open();
    await press('Create');
    await screen.findByText(/a title must be defined/);
    await press('OK');
    retitle('Valve');
    await press('Create');
    await screen.findByText(/at least one step/);
    await press('OK', 'Add a step at the top');

    const requests = vi.spyOn(globalThis, 'fetch');
    const create = await button('Create');
    fireEvent.click(create);
    fireEvent.click(create);
    await isBack();
    expect(requests).toHaveBeenCalledOnce();
    expect(JSON.stringify(sent['POST instructions/'])).toMatch(
      /^{"instruction":{"avatar".*"title".*"en":"Valve".*"steps".*"sharedWithUsers".*"locales":\["en"\],"localesInEdit":\[\],"finalized":false}}$/,
    );
  });

  test('begins in the profile language, and is restored with its languages only once it was touched', async () => {
    const { rerender, open, dispatch, record, deleted } = await start({});
    const user = { _id: 'eve', name: 'Eve', email: '', role: 'expert', language: 'de' } as const;
    dispatch(meSlice.action('USER/RESPONSE_USER', { user }));
    async function comeBack() {
      rerender(null);
      await open();
    }
    await comeBack();
    await comeBack();
    expect(screen.queryByRole('dialog')).toBeNull();
    expect(record().locales).toEqual(['de']);

    await press(/German/, 'Add: French', 'Publish: French');
    dispatch(editorSlice.action('INSTRUCTION_AVATAR_CHANGED', { file: picture('cover') }));
    await comeBack();
    await press('No');
    expect(record().locales).toEqual(['de', 'fr']);
    await comeBack();
    await press('Yes');
    expect(record()).toMatchObject({ locales: ['de'], avatar: [] });
    expect(deleted()).toEqual(['DELETE files/cover']);
  });

  test('keeps its title image when the server cannot delete it', async () => {
    const { open, dispatch, record, notify } = await start({ 'DELETE files/cover': 500 });
    await open();
    dispatch(editorSlice.action('INSTRUCTION_AVATAR_CHANGED', { file: picture('cover') }));
    await press('Delete cover');
    await waitFor(() => expect(notify).toHaveBeenCalled());
    expect(record().avatar).toHaveLength(1);
  });
});

describe('a stored instruction', () => {
  test('is not opened without its lock', async () => {
    const { rerender, sent, isBack } = await start({});
    rerender(editorOf('valve'));
    await isBack();
    expect(sent).toEqual({});
  });

  test('tells who comes back to it while a colleague edits it that their text is kept', async () => {
    const answers: Record<string, unknown> = {};
    const { rerender, notify, isBack } = await edit(answers);
    retitle('Safety valve');
    rerender(null);
    answers['POST instructions/valve/edit/'] = 409;
    rerender(editorOf('valve'));
    await isBack();
    expect(notify).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('Your text is kept'), 'warning');
  });

  test('has its lock refreshed every ten seconds while the editor is open, and ended with it', async () => {
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    onTestFinished(() => void vi.useRealTimers());
    const { unmount } = await edit({});
    const requests = vi.spyOn(globalThis, 'fetch');
    vi.advanceTimersByTime(35_000);
    unmount();
    vi.advanceTimersByTime(35_000);
    const refreshes = [1, 2, 3].map(() => ['instructions/valve/edit', undefined]);
    const release = ['instructions/valve', '{"instruction":null}'];
    expect(
      requests.mock.calls.map(([address, request]) => [String(address).split('/api/')[1], request?.body]),
    ).toEqual([...refreshes, release]);
  });

  test('opens after a call at the step and in the language that its author was in, and for a new visit at its top', async () => {
    const steps = [aStep('One'), aStep('Two')];
    const { rerender, open, shell, widgets } = await edit({}, { steps, localesInEdit: ['de'] });
    shell.send('communication:data', { bookmarks: keepBookmarks() });
    const isInSight = vi.spyOn(Element.prototype, 'scrollIntoView');
    await press(/^Language/, 'German', 'Expand: Step 2');
    type('Step title', 'Zwei');

    rerender(null);
    shell.send('route', '/instructions/edit/valve');
    await open('valve');
    expect(await screen.findByDisplayValue('Zwei')).toBeTruthy();
    expect(isInSight.mock.contexts.at(-1)).toBe(screen.getByRole('article', { name: 'Step 2' }));

    rerender(null);
    widgets.router.go('/instructions/edit/valve');
    await open('valve');
    await press('No');
    await button('Expand: Step 2');
    await button(/English/);
  });

  test('is only released when an emptied text is all that changed', async () => {
    const { dispatch, sent, isBack } = await edit({ [SAVE]: {}, [CHECK]: { inProgress: false } });
    const emptied = { id: 'editor One', locale: 'en', content: '<p><br></p>' };
    dispatch(editorSlice.action('STEP_DESCRIPTION_CHANGED', emptied));
    await press('Update');
    await isBack();
    expect(sent[SAVE]).toEqual({ instruction: null });
  });

  test('is saved only after a question while people are in its courses', async () => {
    const { dispatch, record, sent, isBack } = await edit({ [SAVE]: {}, [CHECK]: { inProgress: true } });
    const { id } = record().steps[0]!;
    dispatch(editorSlice.action('STEP_TITLE_CHANGED', { id, title: 'Close it' }));
    await press('Update', 'No');
    expect(sent).not.toHaveProperty([SAVE]);
    await press('Update', 'Yes');
    await isBack();
    expect(sent[SAVE]).toMatchObject({ instruction: { steps: [{ _id: 'One', title: { en: 'Close it' } }] } });
  });

  test('that a colleague has deleted meanwhile is told at once, and can be kept as a new one', async () => {
    const { sent, isBack } = await edit({ [SAVE]: 404, [CHECK]: 404, 'POST instructions/': {} });
    retitle('Pump');
    await press('Update');
    const question = await screen.findByRole('dialog');
    expect(question.textContent).toContain('This has been deleted meanwhile.');
    await press('Create');
    await isBack();
    expect(sent['POST instructions/']).toMatchObject({ instruction: { title: { en: 'Pump' } } });
  });

  test.each([
    ['after that question', { inProgress: true }, ['Yes']],
    ['at once where only changed steps begin a course anew', { inProgress: true, courses: [] }, []],
  ])('is renamed %s', async (_, check, answers) => {
    const { sent, isBack } = await edit({ [SAVE]: {}, [CHECK]: check });
    retitle('Pump');
    await press('Update', ...answers);
    await isBack();
    expect(sent[SAVE]).toMatchObject({ instruction: { title: { en: 'Pump' } } });
  });

  test('is shared without that check', async () => {
    const { dispatch, sent, isBack } = await edit({ [SAVE]: {} });
    dispatch(editorSlice.action('INSTRUCTION_SHARED_WITH_CHANGED', { type: 'user', id: 'tom' }));
    await press('Update');
    await isBack();
    expect(sent[SAVE]).toMatchObject({ instruction: { sharedWithUsers: ['tom'] } });
  });

  test('loses a removed file only when the save has succeeded, and never one that was not uploaded for it', async () => {
    const answers = {
      [SAVE]: 409 as unknown,
      [CHECK]: { inProgress: false },
      'GET files/info/cover': { metadata: { owner: 'tom', instructionId: null } },
      'GET files/info/own': { metadata: { owner: 'eve' } },
    };
    const steps = [aStep('One', { files: [picture('own')] })];
    const { dispatch, sent, deleted, isBack, record } = await edit(answers, {
      avatar: [picture('cover')],
      steps,
    });
    retitle('Pump');
    dispatch(editorSlice.action('STEP_FILE_REMOVED', { stepID: 'editor One', fileID: 'own' }));
    await press('Delete cover', 'Update');
    await screen.findByText(/An error occurred while creating/);
    expect([deleted(), record().title.en]).toEqual([[], 'Pump']);

    answers[SAVE] = {};
    await press('OK', 'Update');
    await isBack();
    await waitFor(() => expect(deleted()).toEqual(['DELETE files/cover']));
    expect(sent).toHaveProperty(['GET files/info/own']);
  });

  test('keeps its files when the changes are discarded; the added ones go', async () => {
    const { dispatch, deleted, sent, isBack } = await edit({ [SAVE]: {} }, { avatar: [picture('cover')] });
    dispatch(editorSlice.action('STEP_FILE_ADDED', { stepID: 'editor One', file: picture('new') }));
    await press('Delete cover', 'Cancel', 'Continue editing');
    expect(deleted()).toEqual([]);
    await press('Cancel', 'Discard changes');
    await isBack();
    expect([deleted(), sent[SAVE]]).toEqual([['DELETE files/new'], { instruction: null }]);
  });

  test('loses a step or an answer that says something, in whichever language, only after a question', async () => {
    const question = aQuestion('A');
    question.answers[2]!.title = { fr: 'Trois' };
    const silent = { title: { en: '', fr: 'Un' }, multiplechoice: question };
    const { record } = await edit({}, { steps: [aStep('One', silent)] });
    await press('Add a step at the end', 'Delete: Step 2', 'Expand: Step 1', 'Delete: Answer 3', 'Cancel');
    expect(record().steps[0]?.multiplechoice?.answers).toHaveLength(3);
    await press('Delete: Answer 3', 'Delete', 'Delete: Step 1', 'Cancel');
    expect(record().steps.map(({ multiplechoice }) => multiplechoice?.answers.length)).toEqual([2]);
    await press('Delete: Step 1', 'Delete');
    expect(record().steps).toEqual([]);
  });

  test('loses a language in which something is written only after a question', async () => {
    const { record } = await edit(
      {},
      { steps: [aStep('One', { content: { fr: '<p>Un</p>' } })], localesInEdit: ['de', 'fr'] },
    );
    await press(/^Language/, 'Delete: German', 'Delete: French', 'Cancel');
    expect(record().localesInEdit).toEqual(['fr']);
    await press('Delete: French', 'Delete');
    expect([record().localesInEdit, record().steps[0]?.content.fr]).toEqual([[], '']);
  });

  test('asks before it loses a question that is switched off', async () => {
    const { record } = await edit({}, { steps: [aStep('One', { multiplechoice: aQuestion('A') })] });
    await press('Expand: Step 1', 'Multiple Choice', 'Cancel');
    expect(record().steps[0]?.multiplechoice?.answers).toHaveLength(3);
    await press('Multiple Choice', 'Delete');
    expect(record().steps[0]?.multiplechoice).toBeNull();
  });

  test('is saved without a right answer, but for questions that must be answered', async () => {
    const answers = aQuestion('A').answers.map((one) => ({ ...one, correct: false }));
    const multiplechoice = aQuestion('A', { answers, choices: 0, mustBeCorrect: true });
    const { sent, isBack } = await edit({ [SAVE]: {} }, { steps: [aStep('One', { multiplechoice })] });
    retitle('Pump');
    await press('Update');
    await screen.findByText(/no right answer yet/);
    await press('OK', 'Expand: Step 1');
    fireEvent.click(screen.getByRole('checkbox', { name: /^Mandatory question/ }));
    await press('Update');
    await isBack();
    expect(sent[SAVE]).toMatchObject({ instruction: { steps: [{ multiplechoice: { choices: 0 } }] } });
  });

  test('never has two answers that are both wrong', async () => {
    const { notify, record } = await edit({}, { steps: [aStep('One', { multiplechoice: aQuestion('A') })] });
    await press('Expand: Step 1');
    fireEvent.click(screen.getAllByRole('button', { name: 'Wrong' })[0]!);
    expect(notify).toHaveBeenCalledWith('An answer must be True or False!', 'error');
    expect(record().steps[0]?.multiplechoice?.choices).toBe(1);

    await press('Delete: Answer 1', 'Delete');
    expect(record().steps[0]?.multiplechoice?.answers.map(({ correct }) => correct)).toEqual([true, false]);
    expect(screen.queryByRole('button', { name: /^Delete: Answer/ })).toBeNull();
  });
});
