import { readFile } from 'node:fs/promises';

import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { pagesOfPdf } from '../../platform/core/documents/testing.ts';
import { restOf, signIn as tokenOf } from '../../platform/testing.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';
import {
  buttonOf,
  cardOf,
  chooseOnCard,
  downloaded,
  openRun,
  press,
  screenOf,
  sees,
  showsPdfPage,
} from '../roads/runRoads.ts';
import { sortByFinger, sortByKeys } from '../roads/sortRoads.ts';

const PICTURE = 'public/assets/icons/icon-192.png';
const TITLE = 'Title of the instruction';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

async function come(name: string) {
  const somebody = await person(platform.address);
  onTestFinished(somebody.leave);
  await arriveAs(somebody, name);
  await somebody.visit('/instructions');
  return somebody;
}

type Place = Pick<Locator, 'getByRole'>;

const field = (place: Place, name: string) => place.getByRole('textbox', { name, exact: true });
const button = (place: Place, name: string | RegExp) => place.getByRole('button', { name, exact: true });
const stepOf = ({ widgets }: Person, number: number) =>
  widgets.getByRole('article', { name: `Step ${number}` });
const stepTitles = ({ widgets }: Person) => widgets.locator('.instruction-step-title').allTextContents();

async function edit(somebody: Person, title: string) {
  await chooseOnCard(somebody, title, 'Edit');
  await sees(somebody, 'Manage steps');
}

async function write(step: Locator, title: string, text: string, answers: string[] = []) {
  await field(step, 'Step title').fill(title);
  await field(step, 'Description of the step').fill(text);
  for (const [index, answer] of answers.entries()) await field(step, 'Title').nth(index).fill(answer);
}

async function embed(expert: Person, step: Locator) {
  await step.getByRole('button', { name: 'File options' }).click();
  await expert.widgets.getByRole('checkbox', { name: 'Embed' }).check();
}

test('an expert writes an instruction in two languages, and a technician leaves it with a German checklist', async () => {
  const [expert, technician] = await Promise.all([come('expert'), come('technician')]);
  const { page, widgets } = expert;
  const [warning, picture, pages, question] = [
    stepOf(expert, 1),
    stepOf(expert, 2),
    stepOf(expert, 3),
    stepOf(expert, 4),
  ];
  await buttonOf(expert, 'Add content: Create instruction').click();
  await field(widgets, TITLE).fill('Change the <i>seal</i>');
  await widgets.locator('input[type=file]').setInputFiles(PICTURE);
  await widgets.getByRole('img', { name: 'icon-192.png' }).waitFor();
  await widgets.getByRole('searchbox').fill('tara');
  await widgets.getByRole('checkbox', { name: 'Tara Technician' }).check();

  for (const [index, section] of ['Note', 'File', 'File', 'Multiple Choice'].entries()) {
    await press(expert, `Add a step at the ${index ? 'end' : 'top'}`, `Expand: Step ${index + 1}`);
    for (const name of ['Text', section]) await button(stepOf(expert, index + 1), name).click();
  }
  await warning.getByRole('combobox').selectOption('Warning');
  await warning.getByRole('checkbox').check();
  await write(warning, 'Switch off', 'Lock the switch.');
  await write(picture, 'Open', 'Four screws.');
  await write(pages, 'Tighten', 'See the manual.');
  await write(question, 'Check', 'Is it tight?', ['Wet', 'Dry']);
  await pages.locator('.drop-area input').setInputFiles('e2e/files/manual.pdf');
  await embed(expert, pages);
  await widgets.getByRole('dialog').getByText('Pages 1 to 12').waitFor();
  await widgets.getByRole('slider').first().press('ArrowRight');
  await page.keyboard.press('Escape');
  await picture.locator('.drop-area input').setInputFiles(PICTURE);
  await embed(expert, picture);
  await page.keyboard.press('Escape');

  await button(widgets, /^Language/).click();
  await press(expert, 'Add: German', 'German', 'Publish: German');
  await field(widgets, TITLE).fill('Dichtung wechseln');
  await write(warning, 'Abschalten', 'Schalter sichern.');
  await write(picture, 'Öffnen', 'Vier Schrauben.');
  await write(pages, 'Anziehen', 'Siehe Handbuch.');
  await write(question, 'Prüfen', 'Ist es dicht?', ['Nass', 'Trocken']);
  await inspect(screenOf(expert), 'the editor');
  await press(expert, 'English');
  expect(await field(question, 'Description of the step').textContent()).toBe('Is it tight?');

  // The first save waits for an upload whose card is closed, and then fails.
  let letThrough = () => {};
  const isLetThrough = new Promise<void>((resolve) => (letThrough = resolve));
  await page.route('**/api/files/', (route) => isLetThrough.then(() => route.continue()));
  await page.route('**/api/instructions/', (route) => route.abort(), { times: 1 });
  await picture.locator('.drop-area input').setInputFiles('e2e/files/clip.webm');
  await press(expert, 'Collapse: Step 2', 'Create');
  const firstSave = page.waitForRequest('**/api/instructions/');
  letThrough();
  expect((await firstSave).postData()).toContain('clip.webm');
  await widgets.getByText('An error occurred while creating').waitFor();
  await press(expert, 'OK', 'Create');
  await cardOf(expert, 'Change the <i>seal</i>').waitFor();

  await openRun(technician, 'Change the <i>seal</i>');
  await press(technician, 'Open selection', 'German', 'Start');
  await technician.widgets.getByText('Schalter sichern.').waitFor();
  expect(await buttonOf(technician, 'Next').isDisabled()).toBe(true);
  await technician.widgets.getByRole('checkbox').check();
  await press(technician, 'Next');
  await sees(technician, 'Öffnen');
  await technician.widgets.locator('.run-picture img').evaluate((image: HTMLImageElement) => image.decode());
  await press(technician, 'Next');
  await showsPdfPage(technician);
  await press(technician, 'Next');
  await buttonOf(technician, 'Trocken').waitFor();
  await press(technician, 'Cancel', 'Yes');
  const checklist = await downloaded(technician, () => press(technician, 'Export Checklist'));
  expect(checklist.name).toBe('Dichtung wechseln.pdf');
  expect((await pagesOfPdf(checklist.buffer)).join().replaceAll(/\s+/g, ' ')).toMatch(
    /Dichtung wechseln.*Tara Technician.*Abschalten Ja.*Öffnen Ja.*Anziehen Ja.*Prüfen Nein/,
  );
});

test('eight photos that are chosen on a line that dies twice are all there, once, and "Create" waits for them', async () => {
  const expert = await come('expert');
  const { page, widgets } = expert;
  const context = page.context();
  const names = Array.from({ length: 8 }, (_, number) => `pump-${number}.png`);
  const deaths = [3, 8];
  let uploads = 0;
  await page.route('**/api/files/', async (route) => {
    if (!deaths.includes(++uploads)) return route.continue();
    await context.setOffline(true);
    await route.abort();
  });
  const isCut = () => expect.poll(() => page.evaluate(() => navigator.onLine)).toBe(false);

  await buttonOf(expert, 'Add content: Create instruction').click();
  await field(widgets, TITLE).fill('Mount the pump');
  await press(expert, 'Add a step at the top', 'Expand: Step 1', 'File');
  const buffer = await readFile(PICTURE);
  const photos = names.map((name) => ({ name, mimeType: 'image/png', buffer }));
  await stepOf(expert, 1).locator('.drop-area input').setInputFiles(photos);
  await isCut();
  await press(expert, 'Create');
  await context.setOffline(false);
  await isCut();
  await context.setOffline(false);
  await cardOf(expert, 'Mount the pump').waitFor();
  const rest = restOf(platform, await tokenOf(platform, 'expert'));
  const made = (await rest('GET /api/instructions/')).find(({ title }) => title.en === 'Mount the pump');
  expect(made?.steps[0]?.files.map(({ name }) => name)).toEqual(names);
});

test('a pasted text whose picture comes late stays in its language while its author goes on in another', async () => {
  const expert = await come('expert');
  const { page, widgets } = expert;
  let letThrough = () => {};
  const isLetThrough = new Promise<void>((resolve) => (letThrough = resolve));
  await page.route('https://pictures.example/', async (route) => {
    await isLetThrough;
    await route.fulfill({ path: PICTURE, headers: { 'access-control-allow-origin': '*' } });
  });
  await buttonOf(expert, 'Add content: Create instruction').click();
  await press(expert, 'Add a step at the top', 'Expand: Step 1', 'Text');
  await button(widgets, /^Language/).click();
  await press(expert, 'Add: German', 'German');
  const text = field(stepOf(expert, 1), 'Description of the step');
  await text.fill('Filter ');
  await text.evaluate((area) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/html', 'wechseln <img src="https://pictures.example/">');
    area.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  });
  await press(expert, 'English');
  await text.fill('Change the filter');
  letThrough();
  await press(expert, 'German');
  await text.locator('img').waitFor();
  expect(await text.textContent()).toBe('Filter wechseln ');
  await press(expert, 'English');
  expect(await text.innerHTML()).toBe('<p>Change the filter</p>');
});

test('an instruction is named as its readers know it, also where it is imported or linked', async () => {
  const [ENGLISH, GERMAN] = ['Test the light curtain', 'Lichtvorhang testen'];
  const expert = await come('expert');
  const { widgets } = expert;
  await edit(expert, ENGLISH);
  await button(widgets, /^Language/).click();
  await press(expert, 'Withdraw: English', 'Update');
  await cardOf(expert, GERMAN).waitFor();

  await chooseOnCard(expert, GERMAN, 'Reference');
  await press(expert, 'Power unit HP 180');
  await widgets.getByRole('checkbox').first().check();
  await press(expert, 'Assign');
  await widgets.getByRole('dialog').waitFor({ state: 'hidden' });

  const archive = await downloaded(expert, () => chooseOnCard(expert, GERMAN, 'Export'));
  await buttonOf(expert, 'Add content: Import instructions').click();
  await widgets.locator('input[type=file]').setInputFiles({ ...archive, mimeType: 'application/zip' });
  await widgets.getByText(`The instruction "${GERMAN}" is now displayed`).waitFor();

  await expert.visit('/products');
  await press(expert, 'Power unit HP 180', '1. Maintenance');
  await cardOf(expert, GERMAN).waitFor();
});

test('two experts take turns, and neither loses or overwrites anything', async () => {
  const [FILTER, GEARBOX] = ['Change the hydraulic filter', 'Inspect the gearbox'];
  const [expert, lead] = await Promise.all([come('expert'), come('lead')]);
  const token = await tokenOf(platform, 'lead');
  const stored = (id: string) => restOf(platform, token)('GET /api/instructions/:id', { id });
  const before = await stored('filter-change');

  await edit(expert, FILTER);
  await chooseOnCard(lead, FILTER, 'Edit');
  await lead.widgets.getByText('is currently being edited and cannot be accessed').waitFor();
  await press(lead, 'OK');
  await press(expert, 'Delete power-unit.svg', 'Delete: Step 2', 'Delete', 'Cancel');
  // His list is back before the server has heard that he is done.
  const released = expert.page.waitForResponse('**/instructions/filter-change');
  await press(expert, 'Discard changes');
  await released;
  await cardOf(expert, FILTER).waitFor();

  await edit(lead, FILTER);
  await lead.widgets.getByRole('searchbox').fill('lea lead');
  expect(await lead.widgets.getByRole('checkbox', { name: 'Lea Lead' }).isDisabled()).toBe(true);
  await lead.widgets
    .getByRole('img', { name: 'power-unit.svg' })
    .evaluate((image: HTMLImageElement) => image.decode());
  await press(lead, ...before.steps.map((_, index) => `Expand: Step ${index + 1}`));
  await button(lead.widgets, /^Language/).click();
  await press(lead, 'German', 'French', 'English');
  const [untouched] = await Promise.all([
    lead.page.waitForRequest('**/instructions/filter-change'),
    press(lead, 'Update'),
  ]);
  expect(untouched.postDataJSON()).toEqual({ instruction: null });
  await cardOf(lead, FILTER).waitFor();

  await edit(expert, FILTER);
  await field(expert.widgets, TITLE).fill('His title');
  await expert.page.context().setOffline(true);

  // While his lock lapses, she sorts another instruction on a small, dark screen.
  await lead.page.addInitScript(() => localStorage.setItem('ngStorage-theme', '"dark"'));
  await lead.page.reload();
  await edit(lead, GEARBOX);
  await lead.page.setViewportSize({ width: 360, height: 740 });
  // What keys have picked up falls down when the window changes its size, which the page learns a moment later.
  await screenOf(lead).waitForFunction(
    () => new Promise((tell) => requestAnimationFrame(() => tell(innerWidth === 360))),
  );
  const handle = (name: string) => buttonOf(lead, `Sort: ${name}`);
  await sortByKeys(lead, handle('Step 1'));
  await sortByFinger(lead, handle('Step 2'), handle('Step 3'));
  expect(await stepTitles(lead)).toEqual(['Oil level', 'Signs of wear', 'Let the oil settle', 'Topping up']);
  await press(lead, 'Expand: Step 1', 'Expand: Step 4');
  await sortByKeys(lead, handle('Answer 1'));
  await sortByFinger(lead, handle('Answer 2'), handle('Answer 3'));
  await inspect(screenOf(lead), 'the editor');
  // It is a lesson of a course that people are in.
  await press(lead, 'Update', 'Yes');
  await cardOf(lead, GEARBOX).waitFor();
  const answers = (await stored('gearbox-check')).steps[3]?.multiplechoice?.answers ?? [];
  expect(answers.map(({ title }) => title.de)).toEqual([
    'Schraube herausdrehen',
    'Öl einfüllen',
    'Um die Einfüllschraube reinigen',
    'Schraube anziehen',
  ]);

  await lead.page.setViewportSize({ width: 1280, height: 800 });
  const acquire = () => restOf(platform, token)('POST /api/instructions/:id/edit/', { id: 'filter-change' });
  await expect.poll(acquire, { timeout: 40_000, interval: 500 }).toHaveProperty('steps');
  await edit(lead, FILTER);
  await field(lead.widgets, TITLE).fill('Her title');
  await press(lead, 'Update');
  await cardOf(lead, 'Her title').waitFor();

  await expert.page.context().setOffline(false);
  await press(expert, 'Update');
  await expert.widgets.getByText('Somebody else has saved changes here meanwhile').waitFor();
  await expert.widgets.getByRole('radio', { name: 'Her title' }).waitFor();
  await press(expert, 'Continue editing');
  expect(await field(expert.widgets, TITLE).inputValue()).toBe('His title');
  expect(await stored('filter-change')).toMatchObject({
    ...before,
    title: { ...before.title, en: 'Her title' },
  });
});
