// @vitest-environment happy-dom
import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { describe, expect, test, vi } from 'vitest';

import type { Course } from '../../../../protocol/training.ts';
import { meSlice } from '../../../app/user/userSlice.ts';
import { anInstruction, button, press, showScreen } from '../../instructions/testing.tsx';
import { viewSlice } from '../dashboard/viewSlice.ts';
import { aCourse } from '../testing.ts';
import { trainingEditorSlice } from './editorSlice.ts';
import { createTrainingLock } from './lock.ts';
import TrainingEditor from './TrainingEditor.tsx';

vi.setConfig({ testTimeout: 30_000 });

const SAVE = 'POST training/line';
const CHECK = 'POST training/checkTrainingProgress/line';
const { action } = trainingEditorSlice;

const titleField = () => screen.getByRole<HTMLInputElement>('textbox', { name: 'Title of the training' });
const retitle = (title: string) => fireEvent.change(titleField(), { target: { value: title } });

async function start(answers: Record<string, unknown>, courses: Course[] = []) {
  answers['GET instructions/lessons'] ??= [anInstruction('Valve'), anInstruction('Pump')];
  const shown = await showScreen(null, answers);
  const { widgetsStore, router } = shown.widgets;
  const dispatch = (one: Parameters<typeof widgetsStore.dispatch>[0]) =>
    act(() => void widgetsStore.dispatch(one));
  router.go('/editor');
  dispatch(viewSlice.action('RESPONSE_TRAINING_VIEW', { courses }));
  async function open(id?: string) {
    shown.rerender(<TrainingEditor params={id ? { id } : {}} query={new URLSearchParams()} />);
    await screen.findByRole('main', { hidden: true });
  }
  return {
    ...shown,
    dispatch,
    open,
    /** A call or a reload leads back to the editor. */
    async comeBack(id?: string) {
      shown.rerender(null);
      shown.shell.send('route', '/editor');
      await open(id);
    },
    course: () => trainingEditorSlice.of(widgetsStore.getState()).course,
    isBack: () => waitFor(() => expect(router.path.get()).toBe('/training?navigation=1')),
    deleted: () => Object.keys(shown.sent).filter((request) => request.startsWith('DELETE')),
  };
}

async function edit(answers: Record<string, unknown>, stored: Partial<Course> = {}, others: Course[] = []) {
  const line = aCourse('line', stored);
  answers['POST training/line/edit/'] = line;
  const shown = await start(answers, [line, ...others]);
  await shown.widgets.service(createTrainingLock).acquire('line');
  await shown.open('line');
  return shown;
}

describe('a new course', () => {
  test('is for those only who may keep it: others are led back before anything is asked for', async () => {
    const { open, dispatch, sent, isBack } = await start({});
    dispatch(
      meSlice.action('USER/RESPONSE_USER', {
        user: { _id: 'tom', name: 'Tom', email: '', role: 'technician' },
      }),
    );
    open();
    await isBack();
    expect(sent).toEqual({});
  });

  test('needs a title in every published language, and no lesson', async () => {
    const { open, sent, isBack } = await start({ 'POST training/': {} });
    await open();
    await press(/English/, 'Add: German');
    retitle('Line');
    await press('Publish: German', 'Create');
    await screen.findByText(/a title must be defined/);
    await press('OK');
    // The form shows the title that is missing.
    expect(titleField().value).toBe('');
    await press('Withdraw: German', 'Create');
    await isBack();
    expect(sent['POST training/']).toMatchObject({
      course: { title: { en: 'Line' }, locales: ['en'], localesInEdit: ['de'], lessons: [], note: false },
    });
  });

  test('that builds on others is created once it is agreed that people are assigned to them', async () => {
    const { open, dispatch, sent, isBack } = await start({ 'POST training/': {} }, [aCourse('Basics')]);
    await open();
    retitle('Line');
    dispatch(action('TRAINING_UPDATE_DEPENDENCIES', { dependencies: ['Basics'] }));
    await press('Create');
    await screen.findByText(/Clicking "Create" will also change the assignments/);
    fireEvent.click(screen.getAllByRole('button', { name: 'Cancel' }).at(-1)!);
    expect(sent).not.toHaveProperty(['POST training/']);
    fireEvent.click(screen.getAllByRole('button', { name: 'Create' })[0]!);
    await screen.findByText(/Clicking "Create"/);
    fireEvent.click(screen.getAllByRole('button', { name: 'Create' }).at(-1)!);
    await isBack();
    expect(sent['POST training/']).toMatchObject({ course: { dependencies: ['Basics'] } });
  });

  test('is made once, though the answer gets lost', async () => {
    const made: Course[] = [];
    const { open, sent, isBack } = await start({
      'POST training/': (body: { course: Course }) => {
        made.push(aCourse('made', { ...body.course, unknownUsers: [], sharedWithUsers: ['tom', 'eve'] }));
      },
      'GET training/': () => ({ courses: made, optionalDependencies: [] }),
    });
    await open();
    retitle('Line');
    await press('Create');
    await isBack();
    expect([made.length, 'GET training/' in sent]).toEqual([1, true]);
  });

  test('that is created without a line waits for it, and can be changed or cancelled until then', async () => {
    const { open, sent, shell, isBack } = await start({ 'POST training/': {} });
    await open();
    retitle('Line');
    act(() => void shell.frame.dispatchEvent(new Event('offline')));
    await press('Create');
    expect((await button('Cancel')).disabled).toBe(false);
    expect(sent['POST training/']).toBeUndefined();
    expect(titleField().closest('[inert]')).toBeNull();
    retitle('Line 4');
    act(() => void shell.frame.dispatchEvent(new Event('online')));
    await isBack();
    expect(sent['POST training/']).toMatchObject({ course: { title: { en: 'Line 4' } } });
  });

  test('is restored with its languages, in the profile language, only once it was touched', async () => {
    const { open, rerender, dispatch, course, deleted } = await start({});
    const user = { _id: 'eve', name: 'Eve', email: '', role: 'expert', language: 'de' } as const;
    dispatch(meSlice.action('USER/RESPONSE_USER', { user }));
    const comeBack = async () => {
      rerender(null);
      await open();
    };
    await comeBack();
    await comeBack();
    expect(screen.queryByRole('dialog')).toBeNull();

    await press(/German/, 'Add: French', 'Publish: French');
    await comeBack();
    await press('No');
    expect(course().locales).toEqual(['de', 'fr']);
    await comeBack();
    await press('Yes');
    expect([course().locales, deleted()]).toEqual([['de'], []]);
  });
});

describe('a stored course', () => {
  test('is not opened without its lock', async () => {
    const { open, isBack } = await start({});
    open('line');
    await isBack();
  });

  test('stands under its title, and is only released when nothing has changed', async () => {
    const { sent, isBack } = await edit({ [SAVE]: {} });
    screen.getByRole('heading', { level: 1, name: 'line' });
    await press('Update');
    await isBack();
    expect(sent[SAVE]).toEqual({ course: null });
  });

  test.each([
    [{ inProgress: true }, true],
    [{ inProgress: false }, false],
    [500, false],
  ])('whose check answers %j is saved with the note %s', async (check, note) => {
    const { dispatch, sent, isBack } = await edit({ [SAVE]: {}, [CHECK]: check });
    const { _id: lessonRef } = anInstruction('Pump');
    dispatch(action('TRAINING_UPDATE_LESSONS', { lessons: [lessonRef] }));
    await press('Update');
    if (note) {
      await press('No');
      expect(sent).not.toHaveProperty([SAVE]);
      await press('Update', 'Yes');
    }
    await isBack();
    expect(sent[SAVE]).toMatchObject({ course: { lessons: [{ lessonRef }], note } });
  });

  test('is assigned without that check, and keeps its form when the save fails', async () => {
    const answers: Record<string, unknown> = { [SAVE]: 500 };
    const { dispatch, sent, course, isBack } = await edit(answers);
    dispatch(action('TRAINING_SHARED_WITH_CHANGED', { type: 'user', id: 'tom' }));
    await press('Update');
    await screen.findByText(/could not process the request/);
    expect(course().sharedWithUsers).toEqual(['tom']);
    answers[SAVE] = {};
    await press('OK', 'Update');
    await isBack();
    expect(sent[SAVE]).toMatchObject({ course: { sharedWithUsers: ['tom'], note: false } });
    expect(sent).not.toHaveProperty([CHECK]);
  });

  test('keeps lessons and prerequisites that are not offered, whatever is chosen', async () => {
    const offer = [null, { _id: 'odd' }, anInstruction('Valve'), anInstruction('Pump')];
    const lessons = [{ lessonRef: 'hidden', passInPercent: { active: true, percent: 90 } }];
    const stored = { lessons, dependencies: ['elsewhere'] };
    const others = [aCourse('Basics'), aCourse('Oil')];
    const { course } = await edit({ 'GET instructions/lessons': offer }, stored, others);
    await press('Edit instructions');
    fireEvent.click(await screen.findByRole('checkbox', { name: /^Instructions/ }));
    await press('Apply');
    expect(course().lessons.map(({ lessonRef }) => lessonRef)).toEqual(['hidden', 'Valve', 'Pump']);
    await press('Edit dependencies');
    fireEvent.click(await screen.findByRole('checkbox', { name: /^Trainings/ }));
    await press('Apply');
    expect(course().dependencies).toEqual(['elsewhere', 'Basics', 'Oil']);
  });

  test('has other lessons once the ticks are applied, and not when they are closed', async () => {
    const lessons = ['Valve', 'Pump'].map((lessonRef) => ({
      lessonRef,
      passInPercent: { active: true, percent: 60 },
    }));
    const { course } = await edit({}, { lessons });
    const untick = async () => {
      await press('Edit instructions');
      fireEvent.click(await screen.findByRole('checkbox', { name: 'Valve' }));
      expect(course().lessons).toEqual(lessons);
    };
    await untick();
    await press('Close', 'Discard changes');
    expect(course().lessons).toEqual(lessons);
    await untick();
    await press('Apply');
    expect(course().lessons).toEqual([lessons[1]]);
  });

  test('has other prerequisites once the ticks are applied, which outlast a closed dialog', async () => {
    const { course } = await edit({}, { dependencies: ['Oil'] }, [aCourse('Basics'), aCourse('Oil')]);
    await press('Edit dependencies');
    fireEvent.click(await screen.findByRole('checkbox', { name: 'Basics' }));
    await press('Close');
    expect(course().dependencies).toEqual(['Oil']);
    await press('Edit dependencies');
    await screen.findByRole('checkbox', { name: 'Basics', checked: true });
    fireEvent.click(screen.getByRole('checkbox', { name: 'Oil' }));
    expect(course().dependencies).toEqual(['Oil']);
    await press('Apply');
    expect(course().dependencies).toEqual(['Basics']);
  });

  test('is no other because somebody in it is renamed', async () => {
    const unknown = (name: string) => ({ unknownUsers: [{ _id: 'eve', name, email: 'eve@example.com' }] });
    const answers: Record<string, unknown> = {};
    const { comeBack, course } = await edit(answers, unknown('Eve'));
    retitle('Line 5');
    answers['POST training/line/edit/'] = aCourse('line', unknown('Eve Adams'));
    await comeBack('line');
    expect(course()).toMatchObject({ title: { en: 'Line 5' }, ...unknown('Eve Adams') });
    expect(screen.queryByText(/Somebody else has saved changes/)).toBeNull();
  });

  test('to which its page comes back knows the courses that need it, and asks on their account', async () => {
    const line = aCourse('line');
    const { widgets, rerender } = await showScreen(null, {
      'POST training/line/edit/': line,
      'GET training/': { courses: [line, aCourse('Top', { dependencies: ['line'] })] },
    });
    await widgets.service(createTrainingLock).acquire('line');
    rerender(<TrainingEditor params={{ id: 'line' }} query={new URLSearchParams()} />);
    await screen.findByText('Top');
    retitle('Line 5');
    await press('Update');
    await screen.findByText(/Clicking "Update" will also change the assignments/);
  });

  test('refuses by name what closes a circle', async () => {
    const others = [
      aCourse('Middle', { dependencies: ['line'] }),
      aCourse('Top', { dependencies: ['Middle'] }),
    ];
    const { course } = await edit({}, {}, others);
    await press('Edit dependencies');
    expect(screen.queryByRole('checkbox', { name: 'Middle' })).toBeNull();
    fireEvent.click(await screen.findByRole('checkbox', { name: 'Top' }));
    await press('Apply');
    expect((await screen.findByRole('alert')).textContent).toMatch(/A cycle was found.*: Top$/);
    expect(course().dependencies).toEqual([]);
  });

  test('is told which course builds on it by now, where the server refuses the circle', async () => {
    const basics = aCourse('basics', { title: { en: 'Basics' } });
    const answers: Record<string, unknown> = { [SAVE]: 400 };
    const { dispatch } = await edit(answers, {}, [basics]);
    dispatch(action('TRAINING_UPDATE_DEPENDENCIES', { dependencies: ['basics'] }));
    answers['GET training/'] = { courses: [aCourse('line'), { ...basics, dependencies: ['line'] }] };
    await press('Update');
    expect((await screen.findByText(/A cycle was found/)).textContent).toContain('Basics');
  });

  test('shows why its lessons are missing, and keeps them while they are asked for again', async () => {
    const answers: Record<string, unknown> = { 'GET instructions/lessons': 500 };
    await edit(answers, {
      lessons: [{ lessonRef: 'Valve', passInPercent: { active: true, percent: 60 } }],
    });
    await button('Try again');
    await press('Edit instructions');
    const retry = await button('Try again');
    answers['GET instructions/lessons'] = [anInstruction('Valve')];
    fireEvent.click(retry);
    await screen.findByRole('checkbox', { name: 'Valve', checked: true });
    await press('Apply');
    await screen.findByText('60%');
  });
});
