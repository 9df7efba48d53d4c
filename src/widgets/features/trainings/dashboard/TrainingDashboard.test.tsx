// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen, waitFor, within } from '@testing-library/react';
import { describe, expect, it, onTestFinished, vi } from 'vitest';

import type { ProgressState } from '../../../../protocol/training.ts';
import { findRoute } from '../../../app/addresses/routes.ts';
import { featuresSlice, meSlice } from '../../../app/user/userSlice.ts';
import { button, press, showScreen } from '../../instructions/testing.tsx';
import trainings from '../plugin.ts';
import { aCourse, progressIn } from '../testing.ts';
import TrainingDashboard from './TrainingDashboard.tsx';
import { viewSlice } from './viewSlice.ts';

const LIST = 'GET training/';
const PROGRESS = 'GET training/me/progress';
const RUN = '/training/run/Pump?readOnly=false';

const pump = aCourse('Pump', {
  lessons: [{ lessonRef: 'x', passInPercent: { active: false, percent: 70 } }],
  sharedWithUsers: ['max'],
});

/** Later changes of `answers` count. */
async function open(answers: Record<string, unknown>, { isTrainer = false, navigation = '1' } = {}) {
  answers[LIST] ??= { courses: [pump], optionalDependencies: [] };
  answers[PROGRESS] ??= [];
  const shown = await showScreen(null, answers);
  const { widgetsStore, router } = shown.widgets;
  const optional = { TRAINING_CARE: { isEnabled: isTrainer, hasToBeRole: ['expert'] } };
  const features = featuresSlice.action('FEATURES/FEATURES_INIT', { featureList: { optional } });
  act(() => void widgetsStore.dispatch(features));
  router.go('/training');
  shown.rerender(
    <TrainingDashboard
      params={{}}
      query={new URLSearchParams({ navigation })}
      authorization={{ read: [], write: ['TRAINING_CARE'] }}
      featureRoles={{ trainee: 'TRAINING', trainer: 'TRAINING_CARE' }}
    />,
  );
  return { ...shown, path: () => router.path.get() };
}

it.each([
  ['', 'Dashboard'],
  ['1', 'Management'],
  ['courses', 'Management'],
  ['2', 'Protocols'],
  ['7', undefined],
])('the address with the navigation "%s" opens the tab %s', async (navigation, tab) => {
  await open({}, { navigation, isTrainer: true });
  await screen.findByRole('tab', { name: 'Dashboard' });
  const [selected] = screen.queryAllByRole('tab', { selected: true });
  expect(selected?.textContent).toEqual(tab && expect.stringContaining(tab));
});

it.each([LIST, PROGRESS])('tells that "%s" failed, not that there is no course', async (request) => {
  const answers: Record<string, unknown> = { [request]: 500 };
  await open(answers);
  await button('Try again');
  expect(screen.queryByText('No training courses available.')).toBeNull();
  delete answers[request];
  answers[LIST] = { courses: [], optionalDependencies: [] };
  answers[PROGRESS] = [];
  await press('Try again');
  await screen.findByText('No training courses available.');
});

it('goes on showing its courses, without a word, when a later load fails', async () => {
  const answers: Record<string, unknown> = {};
  const { widgets } = await open(answers);
  await screen.findByText('Pump');
  answers[LIST] = 500;
  fireEvent.click(screen.getByRole('tab', { name: 'My trainings' }));
  await waitFor(() => expect(viewSlice.of(widgets.widgetsStore.getState()).trainingsFailed).toBe(true));
  expect(screen.queryByRole('button', { name: 'Try again' })).toBeNull();
  await screen.findByText('Pump');
});

it('shows the courses beside records that hold next to nothing', async () => {
  const courses = [
    null,
    { _id: 'bare' },
    { _id: 'odd', title: null, creator: null, date: '?', tags: null },
    pump,
  ];
  const answers = { [LIST]: { courses }, [PROGRESS]: [null, { trainingRef: 'Pump' }] };
  for (const navigation of ['0', '1', '2']) {
    await open(answers, { isTrainer: true, navigation });
    await screen.findByText(navigation === '0' ? 'All trainings in the system' : 'Pump');
    expect(document.body.textContent).not.toContain('NaN');
    cleanup();
  }
});

it('leaves technicians their own courses, though their team may edit trainings', async () => {
  const { widgets } = await open({}, { isTrainer: true });
  await screen.findByRole('tab', { name: 'Management' });
  const user = { _id: 'eve', name: 'Eve', email: '', role: 'technician' as const };
  act(() => void widgets.widgetsStore.dispatch(meSlice.action('USER/RESPONSE_USER', { user })));
  await screen.findByRole('tab', { name: 'My trainings' });
});

it('lets an expert who looks after no course make one', async () => {
  const { path, widgets } = await open({}, { isTrainer: false });
  await screen.findByText('Pump');
  expect(screen.queryByRole('button', { name: 'More' })).toBeNull();
  await press('Create training');
  expect(path()).toBe('/training/create');
  const { features } = widgets.widgetsStore.getState();
  const found = findRoute(trainings.routes, path(), { isLoggedIn: true, features, role: 'expert' });
  expect(found.page).toBe('screen');
});

it.each([
  ['nothing has to be done first where the only prerequisite is optional', ['Basics'], /^No dependencies/],
  ['something has to be done first where it is not', [], /^In order to start/],
])('says that %s, and is not this person’s', async (_, optionalDependencies, words) => {
  await open({ [LIST]: { courses: [{ ...pump, dependencies: ['Basics'] }], optionalDependencies } });
  await press('Prerequisites');
  await screen.findByText(words);
});

describe('Start', () => {
  const inState = (state: ProgressState) => ({ [PROGRESS]: [progressIn('Pump', state)] });
  const DELETION = 'POST training/deleteProgress/Pump';
  const RESULT = 'GET training/pdf/Pump';

  it('opens a course whatever its id', async () => {
    const { path } = await open({ [LIST]: { courses: [{ ...pump, _id: 'Pump/7Q' }] } });
    await press('Start');
    await waitFor(() => expect(path()).toBe(RUN.replace('Pump', 'Pump%2F7Q')));
  });

  it('leaves a failed attempt as it is until the server has forgotten it', async () => {
    const answers: Record<string, unknown> = { ...inState('Failed'), [DELETION]: 500 };
    const { path } = await open(answers);
    await press('Start');
    await press('OK');
    expect(path()).toBe('/training');
    answers[DELETION] = {};
    answers[PROGRESS] = [];
    await press('Start');
    await waitFor(() => expect(path()).toBe(RUN));
  });

  it('opens the course in place of a result that can’t be had, and closes the empty window', async () => {
    const close = vi.fn<() => void>();
    const page = { close, document: document.implementation.createHTMLDocument() };
    vi.spyOn(window, 'open').mockReturnValue(page as unknown as Window);
    const { path } = await open({ ...inState('Finished'), [RESULT]: 404 });
    await press('Results');
    await waitFor(() => expect(path()).toBe(RUN));
    expect(close).toHaveBeenCalled();
  });

  it('leads from a deleted course to its result alone', async () => {
    vi.spyOn(window, 'open').mockReturnValue(null);
    const deleted = { ...pump, lessons: [] };
    const answers = { ...inState('Finished'), [LIST]: { courses: [deleted] }, [RESULT]: 500 as unknown };
    const { path } = await open(answers);
    await press('Results');
    await screen.findByText('An error has occurred. Please try again later.');
    expect(path()).toBe('/training');
    answers[RESULT] = {};
    await press('OK', 'Results');
    await screen.findByTitle('Results');
    expect(screen.queryByRole('button', { name: /Contents|Prerequisites/ })).toBeNull();
  });

  it.each([
    ['refuses a window', null, true],
    ['shows no PDF itself', window, false],
  ])('shows the result in the page when the browser %s', async (_, page, showsPdf) => {
    vi.spyOn(window, 'open').mockReturnValue(page);
    Object.defineProperty(navigator, 'pdfViewerEnabled', { value: showsPdf, configurable: true });
    onTestFinished(() => void Reflect.deleteProperty(navigator, 'pdfViewerEnabled'));
    await open({ ...inState('Finished'), [RESULT]: {} });
    await press('Results');
    const frame = await screen.findByTitle<HTMLIFrameElement>('Results');
    expect(frame.src).toMatch(/file=blob/);
  });
});

it('shows in a protocol that is opened again how far people have got since', async () => {
  const person = { id: 'max', name: 'Max', email: 'max@example.com' };
  const answers: Record<string, unknown> = { 'GET training/courseProtocol/Pump': [person] };
  await open(answers, { isTrainer: true, navigation: '2' });
  const openProtocol = () => press('User information: Pump');
  await openProtocol();
  await screen.findByText('Assigned');
  const training = { progressDate: '2025-05-06', progressState: 'Finished' };
  answers['GET training/courseProtocol/Pump'] = [{ ...person, training }];
  await press('Close');
  await openProtocol();
  await screen.findByText('Finished');
});

it('leaves an open protocol as somebody has searched it when the line returns, with what is new', async () => {
  const person = { id: 'max', name: 'Max', email: 'max@example.com' };
  const answers: Record<string, unknown> = { 'GET training/courseProtocol/Pump': [person] };
  const { shell } = await open(answers, { isTrainer: true, navigation: '2' });
  await press('User information: Pump');
  await screen.findByText('Assigned');
  const search = () => within(screen.getByRole('dialog')).getByRole<HTMLInputElement>('searchbox');
  fireEvent.change(search(), { target: { value: 'max' } });
  const training = { progressDate: '2025-05-06', progressState: 'Finished' };
  answers['GET training/courseProtocol/Pump'] = [{ ...person, training }];
  act(() => shell.send('register'));
  await screen.findByText('Finished');
  expect(search().value).toBe('max');
});
