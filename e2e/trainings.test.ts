import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { restOf, signIn as tokenOf } from '../platform/testing.ts';
import type { SentCourse } from '../src/protocol/training.ts';
import { inspect } from './inspect.ts';
import { type LocalPlatform, startPlatform } from './localPlatform.ts';
import { person, type Person } from './person.ts';
import { arriveAs } from './roads.ts';
import { buttonOf, press, screenOf, sees } from './runRoads.ts';
import { sortByKeys } from './sortRoads.ts';

const LIGHT_CURTAIN = 'light-curtain-test';
const GEARBOX = 'gearbox-check';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

async function come(name: string, equipment: Parameters<typeof person>[1] = {}) {
  const somebody = await person(platform.address, equipment);
  onTestFinished(somebody.leave);
  await arriveAs(somebody, name);
  return somebody;
}

const rate = (percent: number) => ({ active: percent > 0, percent });

async function addCourse(title: string, lessons: Record<string, number>): Promise<string> {
  const expert = restOf(platform, await tokenOf(platform, 'expert'));
  const course: SentCourse = {
    avatar: [],
    title: { en: title },
    description: { en: 'For everybody on line 4.' },
    dependencies: [],
    optionalDependency: false,
    lessons: Object.entries(lessons).map(([lessonRef, percent]) => ({
      lessonRef,
      passInPercent: rate(percent),
    })),
    sharedWithUsers: ['technician'],
    sharedWithTeams: [],
    unknownUsers: [],
    locales: ['en'],
    localesInEdit: [],
    passInPercent: rate(60),
    tags: ['line 4'],
    finalized: true,
    note: false,
  };
  await expert('POST /api/training/', { body: { course } });
  const { courses } = await expert('GET /api/training/');
  return courses.find((known) => known.title.en === title)!._id;
}

async function openCourse(somebody: Person, id: string, title: string) {
  await somebody.visit('/training');
  await somebody.widgets.getByRole('button').first().waitFor();
  await screenOf(somebody).evaluate(
    (path) => void setTimeout(() => location.replace(path)),
    `/widgets/training/run/${id}?readOnly=false`,
  );
  await sees(somebody, title);
}

const startLesson = ({ widgets }: Person) =>
  widgets.getByRole('button', { name: 'Start', exact: true, disabled: false }).click();

const stepOf = ({ widgets }: Person) => widgets.getByRole('heading', { level: 1 }).textContent();

/** The first answer one place down, unless that is where it belongs. */
async function arrangeWrongly(somebody: Person) {
  const answers = somebody.widgets.locator('.run-answer-words > span');
  const [first] = await answers.allTextContents();
  await sortByKeys(somebody, buttonOf(somebody, first!));
  await expect.poll(() => answers.first().textContent()).not.toBe(first);
  if ((await answers.first().textContent())?.startsWith('Clean')) await arrangeWrongly(somebody);
}

test('a lesson that was failed is repeated, survives a reload, and ends in the right score', async () => {
  const title = 'Line 4 in a day';
  const id = await addCourse(title, { [LIGHT_CURTAIN]: 0, [GEARBOX]: 60 });
  const technician = await come('technician');
  const { page, widgets } = technician;
  await openCourse(technician, id, title);
  await inspect(screenOf(technician), 'the start page');
  await startLesson(technician);
  await press(technician, 'Next', 'Next', 'Finish the instruction');
  await sees(technician, title);

  await startLesson(technician);
  await press(technician, 'Next', 'At the upper edge', 'Confirm selection');
  await inspect(screenOf(technician), 'a question');
  expect(await widgets.getByText(/^(Correct|Wrong|Would have been correct)$/).count()).toBe(0);
  await press(technician, 'Next', 'Milky oil', 'Confirm selection', 'Next');
  await arrangeWrongly(technician);
  await press(technician, 'Confirm selection', 'Finish the instruction');
  await widgets.getByText('Instruction "Inspect the gearbox" not completed.').waitFor();
  await press(technician, 'OK');

  await startLesson(technician);
  await press(technician, 'Next', 'In the middle', 'Confirm selection', 'Next');
  await sees(technician, 'Signs of wear');
  await buttonOf(technician, 'Milky oil').waitFor();
  await page.reload();
  await openCourse(technician, id, title);
  await startLesson(technician);
  await sees(technician, 'Signs of wear');
  await press(technician, 'Back');
  await widgets.getByRole('button', { name: 'In the middle', pressed: true, disabled: true }).waitFor();
  await press(technician, 'Next', 'Milky oil', 'Metal chips on the drain plug', 'Confirm selection', 'Next');
  await arrangeWrongly(technician);
  await press(technician, 'Confirm selection', 'Finish the instruction');
  await sees(technician, `Course "${title}" completed.`);
  await widgets.getByText('66.7 %').waitFor();
  await widgets.getByText('Inspect the gearbox').click();
  await widgets.getByText('Topping up').click();
  await inspect(screenOf(technician), 'the result');
});
