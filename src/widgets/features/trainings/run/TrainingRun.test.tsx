// @vitest-environment happy-dom
import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { describe, expect, it, vi } from 'vitest';

import type {
  ProgressData,
  ProgressState,
  SentProgress,
  TrainingProgress,
} from '../../../../protocol/training.ts';
import type { UserRecord } from '../../../../protocol/user.ts';
import { pause } from '../../../../shared/pause.ts';
import { state } from '../../../../shared/state.ts';
import type { Kit } from '../../../../ui/kit.ts';
import { anInstruction, aQuestion, aStep, button, press, showScreen } from '../../instructions/testing.tsx';
import { answersInResult, viewOf } from './runRules.ts';
import type { RunningCourse } from './runSlice.ts';
import TrainingRun from './TrainingRun.tsx';

const rate = (percent = 0) => ({ active: percent > 0, percent });

const aCourse = (title = 'Pumps', percent = 0) => ({
  _id: 'course',
  title: { en: title },
  locales: ['en'],
  passInPercent: rate(percent),
  lessons: [
    {
      lessonRef: anInstruction('Oil', {
        steps: [aStep('Drain'), aStep('Level', { multiplechoice: aQuestion('A') }), aStep('Fill')],
      }),
      passInPercent: rate(),
    },
    { lessonRef: null, passInPercent: rate() },
    { lessonRef: anInstruction('Lid', { steps: [aStep('Close')] }), passInPercent: rate() },
  ],
});

const aProgress = (
  data: Partial<ProgressData> = {},
  more: Partial<TrainingProgress> = {},
): TrainingProgress => ({
  trainingRef: 'course',
  userRef: { _id: 'eve', name: 'Eve', email: 'eve@example.com' },
  progressState: 'In progress',
  progressDate: '2024-04-05T12:00:00.000Z',
  progressData: { currentInstruction: 'Oil', currentStep: -1, currentMultipleChoice: [], ...data },
  ...more,
});

const LIST = 'GET training/me/progress';
const COURSE = 'GET training/course';
const POST = 'POST training/progress/course';
const DELETE = 'POST training/deleteProgress/course';

/** A server that keeps what it is told. The test changes its answers while the course runs. */
interface Course {
  /** Null for a course that was never begun. */
  known?: TrainingProgress | null;
  query?: string;
  [request: string]: unknown;
}

async function showCourse({ known = aProgress(), query = '', ...answers }: Course = {}, kit?: Partial<Kit>) {
  const asked: string[] = [];
  const server: Record<string, unknown> & { list: TrainingProgress[] } = {
    list: known ? [known] : [],
    [COURSE]: () => (asked.push('course'), aCourse()),
    [LIST]: () => (asked.push('list'), server.list),
    [POST]: (body?: { progress: SentProgress }) => {
      if (!body) return (asked.push('begin'), { trainingProgress: (server.list = [aProgress()])[0] });
      const { currentInstruction, currentStep, currentMultipleChoice } = body.progress;
      asked.push(`${currentInstruction} ${currentStep}`);
      server.list = [
        aProgress(
          { currentInstruction, currentStep, currentMultipleChoice },
          // Some servers keep it for long.
          { progressReset: known?.progressReset },
        ),
      ];
      return { trainingProgress: server.list[0] };
    },
    ...answers,
  };
  const part = <TrainingRun params={{ id: 'course' }} query={new URLSearchParams(query)} />;
  return { server, asked, ...(await showScreen(part, server, kit)) };
}

async function startLesson() {
  const [start] = (await screen.findAllByRole<HTMLButtonElement>('button', { name: 'Start' })).filter(
    ({ disabled }) => !disabled,
  );
  await act(async () => start!.click());
}

const sees = (title: string) => screen.findByRole('heading', { level: 1, name: title, hidden: true });

it('begins a course, goes through its lessons and sends each step in turn', async () => {
  const { asked, server } = await showCourse({ known: null });
  await startLesson();
  await sees('Drain');
  expect(asked).toEqual(['course', 'list', 'begin', 'list', 'Oil 0', 'course', 'list']);

  const post = server[POST] as (body: unknown) => unknown;
  let answer = () => {};
  server[POST] = async (body: unknown) => {
    const answered = post(body);
    await new Promise<void>((resolve) => (answer = resolve));
    return answered;
  };
  asked.length = 0;
  await press('Next', 'Back');
  await sees('Drain');
  expect(asked).toEqual(['Oil 1']);
  await act(async () => answer());
  await waitFor(() => expect(asked).toContain('Oil 0'));
  await act(async () => answer());
  server[POST] = post;
  await press('Next', 'B', 'Confirm selection', 'Next', 'Finish the instruction');
  await waitFor(() => expect(asked.at(-1)).toBe('list'));
  await startLesson();
  await sees('Close');
  expect(server.list[0]!.progressData).toEqual({
    currentInstruction: 'Lid',
    currentStep: 0,
    currentMultipleChoice: { instructionId: 'Lid', answers: [] },
  });
});

/** Its first step has to be confirmed, and the second has a picture. */
const warning = (title: string) => {
  const [oil, ...others] = aCourse().lessons;
  const files = [{ id: title, name: title, fileType: 'image' }];
  const fill = aStep('Fill', { files, inlineFile: title });
  const steps = [aStep(title, { id: 'warning', confirmation: true }), fill];
  return { ...aCourse(), lessons: [{ ...oil, lessonRef: anInstruction('Oil', { steps }) }, ...others] };
};
const confirm = () => fireEvent.click(screen.getByRole('checkbox'));

it('begins a lesson as it is now, however long ago the course was opened', async () => {
  const { server } = await showCourse({ [COURSE]: warning('Hot') });
  await sees('Pumps');
  server[COURSE] = warning('Hot, and under pressure');
  await startLesson();
  await sees('Hot, and under pressure');
  confirm();
  await press('Next');
  await sees('Fill');
  server[COURSE] = warning('Poisonous');
  await press('Back');
  await sees('Poisonous');
  expect((await button('Next')).disabled).toBe(true);
});

it.each([
  ['runs', 'Start', ''],
  ['is looked at', 'Contents', 'readOnly=true'],
])('shows the new version where a file was replaced while a lesson %s', async (_, open, query) => {
  const withPicture = (id: string) => {
    const step = aStep('Drain', { files: [{ id, name: id, fileType: 'image' }], inlineFile: id });
    const [oil, ...others] = aCourse().lessons;
    const lessonRef = anInstruction('Oil', { steps: [step, aStep('Fill')] });
    return { ...aCourse(), lessons: [{ ...oil, lessonRef }, ...others] };
  };
  const notify = vi.fn();
  const { server } = await showCourse({ [COURSE]: withPicture('old'), query }, { notify });
  const picture = () => document.querySelector('img');
  const shows = (id: string) => waitFor(() => expect(picture()?.getAttribute('src')).toContain(id));
  await act(async () => (await screen.findAllByRole('button', { name: open }))[0]!.click());
  await shows('old');
  server[COURSE] = withPicture('new');
  fireEvent.error(picture()!);
  await shows('new');
  await sees('Drain');
  expect(notify).toHaveBeenCalledTimes(1);
});

it('can be scrolled by voice glasses, on which the lesson that is next may lie out of sight', async () => {
  await showCourse({}, { isHmt1: true });
  const scrollTo = vi.spyOn(window, 'scrollTo');
  await press('Scroll Down');
  expect(scrollTo).toHaveBeenCalled();
});

it('shows the lesson that is next, also below others that are done', async () => {
  const shown = vi.spyOn(Element.prototype, 'scrollIntoView');
  await showCourse({ known: aProgress({ currentInstruction: 'Lid' }) });
  await sees('Pumps');
  expect(shown.mock.contexts.map((row) => (row as Element).textContent)).toEqual([
    expect.stringMatching(/^Lid/),
  ]);
});

it('goes on where another device has left the lesson, whatever this one still knew', async () => {
  const answers = [{ stepId: 'Level', answers: ['B'] }];
  const currentMultipleChoice = [{ instructionId: 'Oil', answers }];
  await showCourse({ known: aProgress({ currentStep: 1, currentMultipleChoice }) });
  await startLesson();
  await sees('Level');
  expect((await button(/^B Wrong/)).disabled).toBe(true);
});

it('leads whoever was called away back into the lesson, with a choice that was not confirmed yet', async () => {
  const { rerender, widgets } = await showCourse();
  await startLesson();
  await press('Next', 'B');
  rerender(<TrainingRun key="later" params={{ id: 'course' }} query={new URLSearchParams()} />);
  await sees('Level');
  expect((await button('B')).getAttribute('aria-pressed')).toBe('true');

  widgets.router.go('/training/run/course');
  rerender(<TrainingRun key="from its card" params={{ id: 'course' }} query={new URLSearchParams()} />);
  await sees('Pumps');
  await startLesson();
  await sees('Level');
});

it.each([
  [
    'in the lesson, with the answers that a dead line held up,',
    {
      currentStep: 0,
      // Some servers give each answer an id.
      heard: [{ _id: '1', stepId: 'Level', answers: ['B'] }],
      title: 'Fill',
      told: { instructionId: 'Oil', answers: [{ stepId: 'Level', answers: ['B'] }] },
    },
  ],
  [
    'on the start page, when another device has begun the lesson anew,',
    { currentStep: -1, heard: [], title: 'Pumps', told: { instructionId: 'Oil', answers: [] } },
  ],
])('is back %s after the page was loaded anew', async (_case, { currentStep, heard, title, told }) => {
  const { server, rerender } = await showCourse();
  await startLesson();
  await sees('Drain');
  const post = server[POST];
  server[POST] = undefined;
  await press('Next', 'B', 'Confirm selection', 'Next');
  await sees('Fill');
  let die = () => {};
  server[POST] = () => new Promise<void>((resolve) => (die = resolve));
  await press('Finish the instruction');
  const currentMultipleChoice = { instructionId: 'Oil', answers: heard };
  Object.assign(server, { [POST]: post, list: [aProgress({ currentStep, currentMultipleChoice })] });
  rerender(<TrainingRun key="later" params={{ id: 'course' }} query={new URLSearchParams()} />);
  await act(async () => die());
  await sees(title);
  await waitFor(() => expect(server.list[0]!.progressData.currentMultipleChoice).toEqual(told));
});

it.each([
  ['neither the course nor the list answers', { [COURSE]: 500, [LIST]: 500 }],
  ['nobody knows whether it was begun', { known: null, [LIST]: 500 }],
  ['it may not be begun', { known: null, [POST]: 409 }],
])('leads back when %s', async (_case, answers) => {
  const { asked, widgets } = await showCourse(answers);
  await press('OK');
  expect(widgets.router.path.get()).toBe('/training?navigation=1');
  expect(asked).not.toContain('begin');
});

it.each([
  [500, /The server could not process the request/],
  [403, /deleted, or is no longer shared/],
])(
  'gives up after a step that ends with %s, and says so although the course was reset long ago',
  async (status, text) => {
    const { server, widgets } = await showCourse({ known: aProgress({}, { progressReset: true }) });
    await press('OK');
    await startLesson();
    await press('OK');
    server[POST] = status;
    await press('Next');
    await screen.findByText(text);
    expect(screen.queryByRole('button', { name: 'Next', hidden: true })).toBeNull();
    await press('OK');
    expect(widgets.router.path.get()).toBe('/training?navigation=1');
  },
);

it('leads back when its author has deleted the course before a lesson is looked at', async () => {
  const { server, widgets } = await showCourse({ known: aProgress({ currentInstruction: 'Lid' }) });
  server[COURSE] = 404;
  await press('Contents');
  await screen.findByText(/deleted, or is no longer shared/);
  await press('OK');
  expect(widgets.router.path.get()).toBe('/training?navigation=1');
});

it('begins a course that was reset with its first step, whatever a dead line has held up', async () => {
  const { server, rerender } = await showCourse();
  const post = server[POST];
  server[POST] = undefined;
  await startLesson();
  await press('Next', 'B', 'Confirm selection', 'Next');
  await sees('Fill');
  Object.assign(server, { [POST]: post, list: [aProgress({}, { progressReset: true })] });
  rerender(<TrainingRun key="later" params={{ id: 'course' }} query={new URLSearchParams()} />);
  await press('OK');
  await startLesson();
  await sees('Drain');
});

it('opens what was opened without a line once that is back', async () => {
  const isLineUp = state(false);
  const { server } = await showCourse({ [COURSE]: undefined, [LIST]: undefined }, { isLineUp });
  await button('OK');
  Object.assign(server, { [COURSE]: aCourse(), [LIST]: server.list });
  isLineUp.set(true);
  await sees('Pumps');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
});

it('goes on through a lesson on a dead line, and tells everything once there is an answer', async () => {
  const { server, asked } = await showCourse();
  await startLesson();
  const post = server[POST] as (body: unknown) => unknown;
  server[POST] = undefined;
  await press('Next', 'B', 'Confirm selection', 'Next', 'Finish the instruction');
  await press('OK');
  await sees('Fill');
  // The end is heard, and its answer lost.
  server[POST] = (body: unknown) => void post(body);
  await press('Finish the instruction', 'OK');
  expect(server.list[0]!.progressData).toMatchObject({
    currentInstruction: 'Lid',
    currentMultipleChoice: { instructionId: 'Oil', answers: [{ stepId: 'Level', answers: ['B'] }] },
  });
  server[POST] = 409;
  asked.length = 0;
  await press('Finish the instruction');
  await waitFor(() => expect(asked).toContain('course'));
  server[POST] = post;
  await press('OK');
  await startLesson();
  await sees('Close');
});

it.each([
  ['has ended this one', 'Oil', 'Drain', 'Lid', 'Close', /already finished this instruction/],
  ['had to begin the course anew', 'Lid', 'Close', 'Oil', 'Drain', /has been reset externally/],
])(
  'goes on with another lesson, and says why, when another device %s',
  async (_case, lesson, step, nextLesson, nextStep, reason) => {
    const { server } = await showCourse({ known: aProgress({ currentInstruction: lesson }) });
    await startLesson();
    await sees(step);
    const post = server[POST];
    Object.assign(server, { [POST]: 409, list: [aProgress({ currentInstruction: nextLesson })] });
    await press(/^(Next|Finish the instruction)$/);
    await screen.findByText(reason);
    server[POST] = post;
    await press('OK');
    await startLesson();
    await sees(nextStep);
  },
);

it('goes on at the same step when the lesson was left while a dead line held up its answer', async () => {
  const { server } = await showCourse();
  await startLesson();
  const post = server[POST];
  let die = () => {};
  server[POST] = () => new Promise<void>((resolve) => (die = resolve));
  await press('Next');
  await sees('Level');
  await press('Cancel', 'Yes');
  server[POST] = post;
  await act(async () => die());
  await startLesson();
  await sees('Level');
});

it('finds an answer again that was chosen, and not confirmed, before "Cancel"', async () => {
  await showCourse();
  await startLesson();
  await press('Next', 'B', 'Cancel', 'Yes');
  await startLesson();
  await sees('Level');
  expect((await button('Confirm selection')).disabled).toBe(false);
});

it('leads nobody back into a lesson that they had left before a call came', async () => {
  const { rerender, asked } = await showCourse();
  await startLesson();
  await press('Next', 'B', 'Cancel', 'Yes');
  await waitFor(() => expect(asked.at(-1)).toBe('list'));
  asked.length = 0;
  rerender(<TrainingRun key="later" params={{ id: 'course' }} query={new URLSearchParams()} />);
  await sees('Pumps');
  await act(() => pause(20));
  expect(asked).toEqual(['course', 'list']);
  await startLesson();
  await sees('Level');
  expect((await button('B')).getAttribute('aria-pressed')).toBe('true');
});

it('ends a lesson once, though a replaced picture led back to a changed step just before', async () => {
  const { server, asked } = await showCourse({ [COURSE]: warning('Hot') });
  await startLesson();
  confirm();
  await press('Next');
  await sees('Fill');
  await waitFor(() => expect(asked.at(-1)).toBe('list'));
  const { [LIST]: list, [POST]: post } = server as Record<string, (body?: unknown) => unknown>;
  const held: (() => void)[] = [];
  const hold = () => new Promise<void>((resolve) => held.push(resolve));
  const release = () => act(async () => held.splice(0).forEach((answer) => answer()));
  Object.assign(server, { [LIST]: () => hold().then(list), [COURSE]: warning('Deadly') });
  fireEvent.error(document.querySelector('img')!);
  await sees('Deadly');
  confirm();
  await press('Next');
  server[POST] = (body: unknown) => hold().then(() => post!(body));
  await press('Finish the instruction');
  server[LIST] = list;
  await release();
  await release();
  await sees('Pumps');
  expect(asked.filter((told) => told.endsWith(' -1'))).toEqual(['Lid -1']);
});

it('goes back to the start of a course that was changed during a lesson', async () => {
  const { server, asked } = await showCourse();
  await startLesson();
  await sees('Drain');
  Object.assign(server, { [POST]: 409, [COURSE]: () => (asked.push('course'), aCourse('Pumps II')) });
  server.list = [aProgress({}, { progressReset: true })];
  asked.length = 0;
  await press('Next');
  await screen.findByText(/has been reset externally/);
  await sees('Pumps II');
  expect(asked.filter((request) => request === 'course')).toHaveLength(1);
});

describe('at the end of a course', () => {
  const end = async (progressState: ProgressState, data: Partial<ProgressData>) => {
    const shown = await showCourse({
      known: aProgress({ currentInstruction: 'Lid' }),
      [COURSE]: aCourse('Pumps', 80),
    });
    await startLesson();
    await sees('Close');
    const ended = aProgress({ currentInstruction: null, ...data }, { progressState });
    Object.assign(shown.server, { [POST]: { trainingProgress: ended }, [LIST]: 500, [DELETE]: {} });
    await press('Finish the instruction');
    await screen.findByText(/result could not be loaded/);
    shown.server[LIST] = [ended];
    await press('Try again');
    return shown;
  };

  it('the result can be asked for again', async () => {
    await end('Finished', { progressInPercent: 85 });
    await sees('Course "Pumps" completed.');
    await screen.findByText('85.0 %');
  });

  it('a failed one is taken from the record, while its score stays on screen', async () => {
    const { sent } = await end('Failed', { failedProgressInPercent: 33.333 });
    await sees('Course "Pumps" not completed.');
    await screen.findByText('33.3 %');
    expect(sent).toHaveProperty([DELETE]);
  });

  it('a failed one is taken from the record, too, when the answer to its end got lost', async () => {
    const { server, sent } = await showCourse({ known: aProgress({ currentInstruction: 'Lid' }) });
    await startLesson();
    await sees('Close');
    const failed = aProgress({ currentInstruction: null }, { progressState: 'Failed' });
    Object.assign(server, { [POST]: 409, [DELETE]: {}, list: [failed] });
    await press('Finish the instruction');
    await waitFor(() => expect(sent).toHaveProperty([DELETE]));
  });
});

it('names a lesson that was not passed, and offers it again', async () => {
  const { server } = await showCourse({ known: aProgress({ currentInstruction: 'Lid' }) });
  await startLesson();
  await sees('Close');
  server[POST] = { trainingProgress: aProgress({ currentInstruction: 'Lid' }), lessonFailed: true };
  await press('Finish the instruction');
  await screen.findByText('Instruction "Lid" not completed.');
  await press('OK');
  await startLesson();
  await sees('Close');
});

it('offers a lesson that was left in the language in which it was read', async () => {
  const [oil, ...others] = aCourse().lessons;
  const inTwo = { ...oil, lessonRef: anInstruction('Oil', { ...oil!.lessonRef, locales: ['en', 'de'] }) };
  const { rerender } = await showCourse({ [COURSE]: { ...aCourse(), lessons: [inTwo, ...others] } });
  const language = async () => (await screen.findAllByRole('combobox'))[0]!;
  fireEvent.mouseDown(await language());
  fireEvent.click(await screen.findByRole('option', { name: 'German' }));
  await startLesson();
  await press('Back');
  expect((await language()).textContent).toBe('German');
  await startLesson();
  await press('Next', 'Cancel', 'Yes', 'Cancel');
  rerender(<TrainingRun key="later" params={{ id: 'course' }} query={new URLSearchParams()} />);
  expect((await language()).textContent).toBe('German');
});

it('stays in the lesson that was started while an earlier one was still being fetched', async () => {
  const { server } = await showCourse({ known: aProgress({ currentInstruction: 'Lid' }) });
  const look = await button('Contents');
  let answer = () => {};
  server[COURSE] = () => new Promise((resolve) => (answer = () => resolve(aCourse())));
  await act(async () => look.click());
  await startLesson();
  await sees('Close');
  await act(async () => answer());
  await sees('Close');
});

it('shows a colleague’s course with its right answers, without beginning it', async () => {
  const colleague = { _id: 'ann', name: 'Ann', email: 'ann@example.com' };
  const known = aProgress({}, { userRef: colleague, progressState: 'Finished' });
  const { asked } = await showCourse({ known, query: 'readOnly=true' });
  await sees('Pumps');
  const [look] = await screen.findAllByRole('button', { name: 'Contents' });
  await act(async () => look!.click());
  await press('Next');
  expect((await button('A Correct')).disabled).toBe(true);
  await press('Next', 'Finish the instruction');
  await sees('Pumps');
  expect(asked).toEqual(['course', 'list', 'course']);
});

describe('the view', () => {
  const course = { _id: 'course' } as RunningCourse;
  const run = { course, locale: 'en', currentInstruction: null, currentStep: -1, currentMultipleChoice: [] };
  const user = {} as UserRecord;
  const finished = aProgress({}, { progressState: 'Finished' });
  const look = { instruction: anInstruction('Oil'), answers: [], currentStep: 0 };
  it.each([
    ['loading', { run: { ...run, course: null } }],
    ['loading', { user: null }],
    ['nothing', { showResetError: true, progress: finished }],
    ['start', {}],
    ['saving', { run: { ...run, requestingUpdateCourseProgress: true } }],
    ['lesson', { run: { ...run, requestingUpdateCourseProgress: true }, currentStep: 2 }],
    ['look', { look, currentStep: 2 }],
    ['result', { progress: finished, look }],
    ['saving', { progress: finished, run: { ...run, requestingUpdateCourseProgress: true } }],
    ['result', { progress: { ...finished, resultPdf: true } }],
    ['start', { progress: finished, isReview: true, currentStep: 2 }],
    ['noResult', { list: 'missing' as const }],
  ])('is "%s" in case %#', (view, state) => {
    expect(viewOf({ run, user, isReview: false, currentStep: -1, ...state })).toBe(view);
  });
});

it.each([
  ['normal', 'AC', 'A correct, B correct, C', 'A correct, B, C wrong'],
  ['normal', '', 'A correct, B correct, C', 'A, B, C'],
  ['order', 'BAC', 'A correct, B correct, C correct', 'B wrong, A wrong, C correct'],
  ['order', 'AXC', 'A correct, B correct, C correct', 'A correct, – wrong, C correct'],
  ['order', '', 'A correct, B correct, C correct', ''],
] as const)('a result of kind "%s" with the answers "%s"', (multVariant, given, possible, shown) => {
  const result = answersInResult(aQuestion('AB', { multVariant }), [...given]);
  const written = (answers: typeof result.given) =>
    answers.map(({ title, mark = '' }) => `${title.en ?? '–'} ${mark}`.trim()).join(', ');
  expect([written(result.possible), written(result.given)]).toEqual([possible, shown]);
});
