import { afterAll, beforeAll, expect, test } from 'vitest';

import { arrive } from '../roads/arrivals.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import type { Person } from '../roads/person.ts';
import { buttonOf, cardOf, downloaded, press, screenOf, sees } from '../roads/runRoads.ts';
import { sortByKeys } from '../roads/sortRoads.ts';

const COURSE = 'Line 4 in a day';
const GEARBOX = 'Inspect the gearbox';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const cardOfCourse = (somebody: Person) => cardOf(somebody, COURSE);

async function openTab(somebody: Person, name: string) {
  await somebody.visit('/training');
  await somebody.widgets.getByRole('tab', { name }).click();
}

/** Two lessons, of which the second asks questions. Six of ten points are enough, in the lesson and in all. */
async function buildCourse(expert: Person) {
  const { widgets } = expert;
  const dialog = widgets.getByRole('dialog');
  await openTab(expert, 'Management');
  await press(expert, 'Create training');
  await widgets.getByRole('textbox', { name: 'Title of the training' }).fill(COURSE);
  await widgets.getByRole('searchbox').fill('Tara');
  await widgets.getByRole('checkbox', { name: 'Tara Technician' }).check();
  await widgets.getByRole('checkbox', { name: 'Pass rate' }).check();
  await widgets.getByRole('textbox', { name: 'Pass rate' }).fill('60');
  await press(expert, 'Edit instructions');
  for (const name of ['Test the light curtain', GEARBOX])
    await dialog.getByRole('checkbox', { name }).check();
  await press(expert, 'Apply', `More information: ${GEARBOX}`);
  await dialog.getByRole('checkbox', { name: 'Pass rate' }).check();
  await dialog.getByRole('textbox').fill('60');
  await press(expert, 'Close', 'Create');
  await cardOfCourse(expert).waitFor();
}

async function openCourse(technician: Person, button: string) {
  await openTab(technician, 'My trainings');
  await cardOfCourse(technician).getByRole('button', { name: button }).click();
  await sees(technician, COURSE);
}

const startLesson = ({ widgets }: Person) =>
  widgets.getByRole('button', { name: 'Start', exact: true, disabled: false }).click();

/** The first answer one place down, unless that is where it belongs. */
async function arrangeWrongly(somebody: Person) {
  const answers = somebody.widgets.locator('.run-answer-words > span');
  const first = await answers.first().textContent();
  await sortByKeys(somebody, buttonOf(somebody, first!));
  await expect.poll(() => answers.first().textContent()).not.toBe(first);
  if ((await answers.first().textContent())?.startsWith('Clean')) await arrangeWrongly(somebody);
}

test('a lesson of a new course is failed, repeated across a reload and a dead line, and ends in the right score and protocol', async () => {
  const [expert, technician] = await Promise.all([
    arrive(platform, { as: 'expert' }),
    arrive(platform, { as: 'technician' }),
  ]);
  await buildCourse(expert);
  const { page, widgets } = technician;
  await openCourse(technician, 'Start');
  await inspect(screenOf(technician), 'the start page');
  await startLesson(technician);
  await press(technician, 'Next', 'Next', 'Finish the instruction');
  await sees(technician, COURSE);

  await startLesson(technician);
  await press(technician, 'Next', 'At the upper edge', 'Confirm selection');
  await inspect(screenOf(technician), 'a question');
  expect(await widgets.getByText(/^(Correct|Wrong|Would have been correct)$/).count()).toBe(0);
  await press(technician, 'Next', 'Milky oil', 'Confirm selection', 'Next');
  await arrangeWrongly(technician);
  await press(technician, 'Confirm selection', 'Finish the instruction');
  await widgets.getByText(`Instruction "${GEARBOX}" not completed.`).waitFor();
  await press(technician, 'OK');

  await startLesson(technician);
  await press(technician, 'Next', 'In the middle', 'Confirm selection', 'Next');
  await sees(technician, 'Signs of wear');
  await buttonOf(technician, 'Milky oil').waitFor();
  await page.reload();
  await sees(technician, 'Signs of wear');
  await press(technician, 'Back');
  await widgets.getByRole('button', { name: 'In the middle', pressed: true, disabled: true }).waitFor();
  await page.context().setOffline(true);
  // As it comes, the page gets lower, which puts down whatever is being sorted.
  await page.getByText('No connection.').waitFor();
  await press(technician, 'Next', 'Milky oil', 'Metal chips on the drain plug', 'Confirm selection', 'Next');
  await arrangeWrongly(technician);
  await press(technician, 'Confirm selection', 'Finish the instruction', 'OK');
  await page.context().setOffline(false);
  await press(technician, 'Finish the instruction');
  await sees(technician, `Course "${COURSE}" completed.`);
  await widgets.getByText('66.7 %').waitFor();
  await widgets.getByText(GEARBOX).click();
  await widgets.getByText('Topping up').click();
  await inspect(screenOf(technician), 'the result');
  await press(technician, 'Finalize');
  await cardOfCourse(technician).getByRole('button', { name: 'Results' }).waitFor();

  await openTab(expert, 'Protocols');
  await expert.widgets.getByRole('searchbox').fill(COURSE);
  await press(expert, `User information: ${COURSE}`);
  const row = expert.widgets.getByRole('dialog').getByRole('row').filter({ hasText: 'Tara Technician' });
  await row.getByText('Finished').waitFor();
  await press(expert, 'PDF, CSV');
  const csv = await downloaded(expert, () => expert.widgets.getByRole('menuitem', { name: 'CSV' }).click());
  expect(csv.buffer.toString()).toMatch(/^Tara Technician,technician@example.com,.*,Finished/m);
});
