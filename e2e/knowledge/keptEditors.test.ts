import { afterAll, beforeAll, expect, test } from 'vitest';

import { request, restOf, signIn as tokenOf } from '../../platform/testing.ts';
import { arrive } from '../roads/arrivals.ts';
import { boardOf, openSnapshotOnBoard, press as closeBoard } from '../roads/boardRoads.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import type { Person } from '../roads/person.ts';
import { hangUpButton, ringAndAccept, signIn } from '../roads/roads.ts';
import { buttonOf, cardOf, chooseOnCard, press, screenOf, sees } from '../roads/runRoads.ts';

const PICTURE = 'public/assets/icons/icon-192.png';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const field = ({ widgets }: Person, name: string) => widgets.getByRole('textbox', { name, exact: true });

async function beginInstruction(expert: Person, title: string) {
  await buttonOf(expert, 'Add content: Create instruction').click();
  await field(expert, 'Title of the instruction').fill(title);
  await expert.widgets.locator('input[type=file]').setInputFiles(PICTURE);
  await expert.widgets.getByRole('img', { name: 'icon-192.png' }).waitFor();
  await press(expert, 'Add a step at the top', 'Expand: Step 1', 'Text');
}

/** The page looks well wherever it may be read. */
async function inspectEverywhere(somebody: Person, what: string) {
  const sizes = [
    { width: 360, height: 740 },
    { width: 740, height: 360 },
    { width: 1280, height: 800 },
  ];
  for (const size of sizes) {
    await somebody.page.setViewportSize(size);
    await inspect(screenOf(somebody), `${what} at ${size.width}x${size.height}`);
  }
}

test('an instruction that an expert writes outlives a call, a board, Back and a reload, to the last word', async () => {
  const [expert, technician] = await Promise.all([
    arrive(platform, { as: 'expert' }),
    arrive(platform, { as: 'technician' }),
  ]);
  const { page, widgets } = expert;
  await expert.visit('/instructions');
  await beginInstruction(expert, 'Change the seal');
  await field(expert, 'Description of the step').pressSequentially('Four screws hold it.');

  await ringAndAccept(technician, expert, ['Tara Technician', 'Erik Expert']);
  await technician.widgets.getByRole('button', { name: 'Claim video' }).click();
  await expert.seesMovingPicture();
  await openSnapshotOnBoard(expert, technician);
  await closeBoard(expert, 'Close', 'Yes');
  await boardOf(expert).waitFor({ state: 'detached' });
  await hangUpButton(expert).click();
  await page.waitForURL((url) => !url.href.includes('/conference'));
  await expert.visit('/products');
  await expert.visit('/instructions');
  await page.goBack();
  await page.goForward();
  await page.reload();

  await buttonOf(expert, 'Add content: Create instruction').click();
  await widgets.getByText('Your unsaved changes were restored.').waitFor();
  await inspectEverywhere(expert, 'what was restored');
  await press(expert, 'No', 'Expand: Step 1');
  expect(await field(expert, 'Title of the instruction').inputValue()).toBe('Change the seal');
  expect(await field(expert, 'Description of the step').textContent()).toBe('Four screws hold it.');
  await widgets.getByRole('img', { name: 'icon-192.png' }).waitFor();
  await press(expert, 'Create');
  await cardOf(expert, 'Change the seal').waitFor();

  await buttonOf(expert, 'Add content: Create instruction').click();
  expect(await field(expert, 'Title of the instruction').inputValue()).toBe('');
});

test('a save goes on when somebody does, and they hear of it', async () => {
  const expert = await arrive(platform, { as: 'expert' });
  const { page } = expert;
  await expert.visit('/instructions');
  await beginInstruction(expert, 'Written in a hurry');
  let letThrough = () => {};
  const isLetThrough = new Promise<void>((resolve) => (letThrough = resolve));
  await page.route('**/api/instructions/', (route) => isLetThrough.then(() => route.continue()));
  const sent = page.waitForRequest('**/api/instructions/');
  await press(expert, 'Create');
  await sent;
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name: 'Contacts' }).click();
  await page.waitForURL('**/contacts');
  letThrough();
  await page.getByText('“Written in a hurry” was saved.').waitFor();
  await expert.visit('/instructions');
  await cardOf(expert, 'Written in a hurry').waitFor();
  await buttonOf(expert, 'Add content: Create instruction').click();
  expect(await field(expert, 'Title of the instruction').inputValue()).toBe('');
});

test('an instruction whose answers are lost, and that is sent again, is there once, with its files', async () => {
  const expert = await arrive(platform, { as: 'expert' });
  const { page, widgets } = expert;
  await expert.visit('/instructions');
  await beginInstruction(expert, 'Bad line');
  // The server gets each request, but its answer is lost.
  await page.route('**/api/instructions/', async (route) => {
    if (route.request().method() === 'POST') await route.fetch();
    await route.abort();
  });
  for (const _ of ['first', 'again']) {
    await press(expert, 'Create');
    await widgets.getByText('The server does not answer.').waitFor();
    await press(expert, 'OK');
  }
  await inspectEverywhere(expert, 'the editor');
  await page.unrouteAll();
  await press(expert, 'Cancel');
  // Nothing is left to ask about.
  await buttonOf(expert, 'Add content: Create instruction').click();
  expect(await field(expert, 'Title of the instruction').inputValue()).toBe('');
  expect(await widgets.getByRole('dialog').count()).toBe(0);

  const token = await tokenOf(platform, 'expert');
  const stored = (await restOf(platform, token)('GET /api/instructions/')).filter(
    ({ title }) => title.en === 'Bad line',
  );
  expect(stored).toHaveLength(1);
  const picture = await request(platform, `/api/files/get/${stored[0]?.avatar[0]?.id}`, { token });
  expect(picture.status).toBe(200);
});

test('a colleague can edit what somebody has left, and where both changed the same text, or one deleted the step of the other, both versions are shown', async () => {
  const [expert, lead] = await Promise.all([
    arrive(platform, { as: 'expert' }),
    arrive(platform, { as: 'lead' }),
  ]);
  const name = 'Title of the instruction';
  await Promise.all([expert.visit('/instructions'), lead.visit('/instructions')]);
  await chooseOnCard(expert, 'Change the hydraulic filter', 'Edit');
  await field(expert, name).fill('His title');
  await press(expert, 'Expand: Step 2');
  await field(expert, 'Step title').fill('Open the valve');
  await expert.visit('/contacts');
  const rest = restOf(platform, await tokenOf(platform, 'lead'));
  const acquire = () => rest('POST /api/instructions/:id/edit/', { id: 'filter-change' });
  await expect.poll(acquire, { timeout: 15_000 }).toHaveProperty('steps');
  await chooseOnCard(lead, 'Change the hydraulic filter', 'Edit');
  await field(lead, name).fill('Her title');
  await press(lead, 'Delete: Step 2', 'Delete');
  await press(lead, 'Update', 'Yes');
  await cardOf(lead, 'Her title').waitFor();

  await expert.visit('/instructions');
  await chooseOnCard(expert, 'Her title', 'Edit');
  await expert.widgets.getByText(/^Somebody else has saved changes .* Your unsaved changes were/).waitFor();
  await press(expert, 'No', 'Update');
  const dialog = expert.widgets.getByRole('dialog');
  await dialog.getByRole('radio', { name: 'His title' }).waitFor();
  const step = dialog.getByRole('group', { name: 'Step 2' });
  await step.getByText('Open the valve').waitFor();
  await step.getByRole('radio', { name: 'Saved version Deleted' }).waitFor();
  await inspectEverywhere(expert, 'both versions');
  await dialog.getByRole('radio', { name: 'Her title' }).check();
  await press(expert, 'Save', 'Yes');
  await cardOf(expert, 'Her title').waitFor();
  const { steps } = await rest('GET /api/instructions/:id', { id: 'filter-change' });
  expect(steps.map(({ title }) => title.en).slice(0, 3)).toEqual([
    'Switch off and lock',
    'Open the valve',
    'Replace the element',
  ]);
});

test('whoever signs out gives up what they have begun, with its files, and the next person finds nothing of it', async () => {
  const expert = await arrive(platform, { as: 'expert' });
  const { page } = expert;
  await expert.visit('/instructions');
  const upload = page.waitForResponse('**/api/files/');
  await beginInstruction(expert, 'Secret');
  const { _id: picture } = await (await upload).json();
  const token = await tokenOf(platform, 'expert');
  const statusOfPicture = async () =>
    (await request(platform, `/api/files/get/${picture}`, { token })).status;
  expect(await statusOfPicture()).toBe(200);

  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  const question = page.getByRole('dialog').filter({ hasText: 'You have begun something' });
  await question.getByRole('button', { name: 'Sign out' }).click();
  await expect.poll(statusOfPicture).toBe(404);

  await signIn(expert, 'lead@example.com');
  await page.waitForURL((url) => !url.href.includes('/login'));
  await expert.visit('/instructions');
  await buttonOf(expert, 'Add content: Create instruction').click();
  expect(await field(expert, 'Title of the instruction').inputValue()).toBe('');
});

test('a sign-out costs what was begun in any tab, and says so first', async () => {
  const expert = await arrive(platform, { as: 'expert' });
  const other = { ...expert, page: await expert.page.context().newPage() };
  other.visit = (path) => other.page.goto(path);
  other.widgets = other.page.frameLocator('iframe[name="rc-frame"]');
  await other.visit('/instructions');
  const upload = other.page.waitForResponse('**/api/files/');
  await beginInstruction(other, 'In another tab');
  const { _id: picture } = await (await upload).json();
  // The work is kept on the device.
  await other.page.reload();

  // One window at a time is at work; the first one rests by now.
  const { page } = expert;
  await page.bringToFront();
  await page.getByRole('button', { name: 'Sign out' }).click();
  const question = page.getByRole('dialog').filter({ hasText: 'You have begun something' });
  const startsAnew = page.waitForEvent('load');
  await question.getByRole('button', { name: 'Sign out' }).click();
  await other.page.getByRole('button', { name: 'Sign in' }).first().waitFor();

  await startsAnew;
  await signIn(expert);
  await page.waitForURL((url) => !url.href.includes('/login'));
  const token = await tokenOf(platform, 'expert');
  expect((await request(platform, `/api/files/get/${picture}`, { token })).status).toBe(404);
  await other.visit('/instructions');
  await buttonOf(other, 'Add content: Create instruction').click();
  expect(await field(other, 'Title of the instruction').inputValue()).toBe('');
});

test("a closed tab's work is offered in the person's next one, and only once", async () => {
  const first = await arrive(platform, { as: 'expert' });
  const context = first.page.context();
  const openTab = async () => {
    const page = await context.newPage();
    const widgets = page.frameLocator('iframe[name="rc-frame"]');
    const tab = { ...first, page, widgets, visit: (path: string) => page.goto(path) };
    await tab.visit('/instructions');
    await buttonOf(tab, 'Add content: Create instruction').click();
    return tab;
  };
  const title = 'Title of the instruction';
  await first.visit('/instructions');
  await beginInstruction(first, 'Worn seal');
  const second = await openTab();
  expect(await field(second, title).inputValue()).toBe('');

  await first.page.close();
  await second.page.close();
  const third = await openTab();
  await third.widgets.getByText('Your unsaved changes were restored.').waitFor();
  await press(third, 'No', 'Create');
  await cardOf(third, 'Worn seal').waitFor();
  const fourth = await openTab();
  expect(await field(fourth, title).inputValue()).toBe('');
});

test('a course outlives Back and a reload, with the tag that was being typed', async () => {
  const expert = await arrive(platform, { as: 'expert' });
  const { page, widgets } = expert;
  const begin = async () => {
    await expert.visit('/training');
    await widgets.getByRole('tab', { name: 'Management' }).click();
    await press(expert, 'Create training');
  };
  await begin();
  await field(expert, 'Title of the training').fill('Line 7');
  await widgets.locator('.training-form-tags input').fill('press');
  await page.goBack();
  await buttonOf(expert, 'Create training').waitFor();
  await page.reload();
  await begin();
  await press(expert, 'No');
  await sees(expert, 'Assigned instructions');
  await widgets.locator('.training-form-tags input').fill('oil');
  await press(expert, 'Create');
  await cardOf(expert, 'Line 7').waitFor();
  const rest = restOf(platform, await tokenOf(platform, 'expert'));
  const { courses } = await rest('GET /api/training/');
  expect(courses.find(({ title }) => title.en === 'Line 7')?.tags).toEqual(['press', 'oil']);
});
