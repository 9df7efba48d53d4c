import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { request, restOf, signIn as tokenOf } from '../../platform/testing.ts';
import type { Course } from '../../src/protocol/training.ts';
import { arrive } from '../roads/arrivals.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';
import { buttonOf, cardOf, chooseOnCard, press, screenOf, sees } from '../roads/runRoads.ts';
import { sortByKeys } from '../roads/sortRoads.ts';

const TITLE = 'Title of the training';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const dialogOf = ({ widgets }: Person) => widgets.getByRole('dialog');

async function choose(somebody: Person, ...names: string[]) {
  for (const name of names) await dialogOf(somebody).getByRole('checkbox', { name, exact: true }).click();
  await press(somebody, 'Apply');
}

async function edit(somebody: Person, title: string) {
  await chooseOnCard(somebody, title, 'Edit');
  await sees(somebody, 'Assigned instructions');
}

async function setPassRate(somebody: Person, lesson: string, percent: string) {
  await press(somebody, `More information: ${lesson}`);
  await dialogOf(somebody).getByRole('checkbox', { name: 'Pass rate' }).check();
  await dialogOf(somebody).getByRole('textbox').fill(percent);
  await press(somebody, 'Close');
}

test('a trainer builds a course on others, assigns it, and is warned before somebody has to start again', async () => {
  const expert = await person(platform.address);
  onTestFinished(expert.leave);
  await arriveAs(expert, 'expert');
  const { page, widgets } = expert;
  const as = async (name: string) => restOf(platform, await tokenOf(platform, name));
  const [trainer, trainee] = [await as('expert'), await as('technician')];
  const stored = async (title: string) => {
    const { courses } = await trainer('GET /api/training/');
    return courses.find((course) => course.title.en === title);
  };

  await expert.visit('/training');
  await widgets.getByRole('tab', { name: 'Management' }).click();
  await press(expert, 'Create training');
  await widgets.getByRole('textbox', { name: TITLE }).fill('Line <b>5</b>');
  await widgets.locator('input[type=file]').setInputFiles('public/assets/icons/icon-192.png');
  await widgets.getByRole('img', { name: 'icon-192.png' }).waitFor();
  await widgets.getByRole('searchbox').fill('tara');
  await widgets.getByRole('checkbox', { name: 'Tara Technician' }).check();
  await press(expert, 'Edit instructions');
  await inspect(screenOf(expert), 'the choice of lessons');
  await choose(expert, 'Change the hydraulic filter', 'Inspect the gearbox');
  await setPassRate(expert, 'Inspect the gearbox', '62.5');
  await sortByKeys(expert, buttonOf(expert, 'Sort: Change the hydraulic filter'));
  await press(expert, 'Edit dependencies');
  await choose(expert, 'How a power unit works', 'Hydraulics service');
  await press(expert, 'Show Graph');
  await dialogOf(expert).getByRole('img', { name: 'Dependency graph' }).waitFor();
  expect(await dialogOf(expert).getByRole('listitem').allTextContents()).toEqual([
    '1Safety at the press',
    '2How a power unit works',
    '3Hydraulics service',
    '4Line <b>5</b>',
  ]);
  await inspect(screenOf(expert), 'the graph');
  await press(expert, 'Close');
  await inspect(screenOf(expert), 'the editor');
  await page.setViewportSize({ width: 360, height: 740 });
  await inspect(screenOf(expert), 'the editor on a phone');
  await page.setViewportSize({ width: 1280, height: 800 });

  await page.route('**/api/training/', (route) => route.abort(), { times: 1 });
  await press(expert, 'Create');
  await dialogOf(expert).getByRole('button', { name: 'Create' }).click();
  await widgets.getByText('The server could not process the request.').waitFor();
  await press(expert, 'OK', 'Create');
  await dialogOf(expert).getByRole('button', { name: 'Create' }).click();
  await cardOf(expert, 'Line <b>5</b>').waitFor();
  expect((await stored('Line <b>5</b>'))?.lessons).toEqual([
    { lessonRef: 'gearbox-check', passInPercent: { active: true, percent: 62.5 } },
    { lessonRef: 'filter-change', passInPercent: { active: false, percent: 70 } },
  ]);
  const offered = (await trainee('GET /api/training/')).courses.map(({ title }) => title.en);
  expect(offered).toContain('Line <b>5</b>');
  expect(offered).not.toContain('How a power unit works');

  await edit(expert, 'Safety at the press');
  await press(expert, 'Edit dependencies');
  await choose(expert, 'Line <b>5</b>');
  await widgets.getByText('A cycle was found.').waitFor();
  expect(await widgets.getByRole('alert').textContent()).toMatch(/: Line <b>5<\/b>$/);
  await press(expert, 'Close', 'Cancel');

  await edit(expert, 'Gearbox care');
  await widgets.getByRole('textbox', { name: TITLE }).fill('Gearbox care 2');
  await press(expert, 'Edit instructions');
  await choose(expert, 'Test the light curtain');
  await press(expert, 'Update');
  await dialogOf(expert).getByRole('button', { name: 'Update' }).click();
  await widgets.getByText('The current status of the assigned users is reset.').waitFor();
  await press(expert, 'Yes');
  await cardOf(expert, 'Gearbox care 2').waitFor();
  const entries = await trainee('GET /api/training/me/progress');
  expect(entries.find(({ trainingRef }) => trainingRef === 'gearbox-care')?.progressReset).toBe(true);
});

test('a colleague can edit a course as soon as its editor was left, by the menu or with the page', async () => {
  const expert = await arrive(platform, { as: 'expert' });
  const { page, widgets } = expert;
  const token = await tokenOf(platform, 'lead');
  const { courses } = await restOf(platform, token)('GET /api/training/');
  const [last, ...others] = courses.slice(0, 4);
  async function leave(course: Course | undefined, act: () => Promise<unknown>) {
    await expert.visit('/training');
    await widgets.getByRole('tab', { name: 'Management' }).click();
    await edit(expert, course?.title.en ?? '');
    await act();
    const lock = () => request(platform, `/api/training/${course?._id}/edit/`, { token, method: 'POST' });
    await expect.poll(async () => (await lock()).status, { timeout: 5000 }).toBe(200);
  }
  for (const course of others) {
    await leave(course, async () => {
      await page.getByRole('button', { name: 'Menu' }).click();
      await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name: 'Contacts' }).click();
      await page.waitForURL('**/contacts');
    });
  }
  await leave(last, () => page.goto('about:blank'));
});
