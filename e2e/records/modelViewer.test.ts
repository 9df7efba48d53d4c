import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { boardOf, press } from '../roads/boardRoads.ts';
import { chooseForFile, openFiles } from '../roads/fileRoads.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs, hangUpButton, ringAndAccept } from '../roads/roads.ts';
import {
  dragMouse,
  isViewerReady,
  openModels,
  pictureOf,
  startButton,
  tool,
  touch,
  viewerOf,
  type Pixel,
} from '../roads/sceneRoads.ts';
import { joinViewer, openLibraryInCall, watchesModel } from '../roads/sharedModelRoads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const SLOWLY = { timeout: 30_000 };

const COLORS = {
  selected: (r: number, g: number, b: number) => g > r + 100 && g > b + 30,
  pen: (r: number, g: number, b: number) => r === 0x66 && g === 0x2d && b === 0x91,
  card: (r: number, g: number, b: number) => r + g + b === 3 * 255,
};

async function inLibrary(equipment: Parameters<typeof person>[1]) {
  const somebody = await person(platform.address, equipment);
  onTestFinished(() => somebody.leave());
  const errors: Error[] = [];
  somebody.page.on('pageerror', (error) => errors.push(error));
  await arriveAs(somebody, 'expert');
  await openModels(somebody);
  return { somebody, errors };
}

const eyesOf = (somebody: Person) => ({
  picture: () => expect.poll(async () => (await pictureOf(somebody)).print, SLOWLY),
  pixels: (color: keyof typeof COLORS) =>
    expect.poll(async () => (await pictureOf(somebody)).count(COLORS[color]), SLOWLY),
});

test('an expert takes the gearbox apart, marks it, and takes it all back', async () => {
  const { somebody: expert, errors } = await inLibrary({ width: 1000, height: 640 });
  const { page } = expert;
  const { picture, pixels } = eyesOf(expert);
  const ON_MODEL: Pixel = [516, 309];
  const pointAway = () => viewerOf(expert).getByRole('heading').hover();
  const row = (name: string) => page.getByRole('treeitem', { name, exact: true });

  await startButton(expert, 'Gearbox').click();
  await isViewerReady(expert);
  await pointAway();
  const whole = await pictureOf(expert);
  await tool(expert, 'Assembly tree').click();
  await inspect(page, 'the viewer');

  // She selects the front wall in the picture, and finds it in the tree.
  await page.mouse.click(...ON_MODEL);
  await row('Front wall').and(page.locator('[aria-selected="true"]')).waitFor();
  await pixels('selected').toBeGreaterThan(1000);
  await page.keyboard.press('x');
  await row('Front wall').and(page.locator('[aria-checked="false"]')).waitFor();
  await page.keyboard.press('Backspace');
  await pointAway();
  await picture().toBe(whole.print);

  // By keys alone she hides the whole housing.
  await page.getByRole('tree').focus();
  for (const key of ['Home', 'ArrowDown', 'Space']) await page.keyboard.press(key);
  await row('Base plate').and(page.locator('[aria-checked="false"]')).waitFor();
  await row('root').and(page.locator('[aria-checked="mixed"]')).waitFor();
  await tool(expert, 'Undo').click();

  await tool(expert, 'Draw on the model').click();
  await tool(expert, 'Pen colour').click();
  await tool(expert, 'Purple').click();
  await tool(expert, 'Pen width').click();
  await tool(expert, 'Pen size 5').click();
  await dragMouse(expert, ON_MODEL, [800, 309], 12);
  await pixels('pen').toBeGreaterThan(100);
  await tool(expert, 'Draw on the model').click();

  await page.keyboard.down('Control');
  await page.mouse.click(...ON_MODEL);
  await page.keyboard.up('Control');
  await page.keyboard.type('<b>Leaks</b> here');
  await page.keyboard.press('Enter');
  await pixels('card').toBeGreaterThan(whole.count(COLORS.card) + 300);
  await pointAway();
  const marked = await pictureOf(expert);

  await tool(expert, 'Explode the model').click();
  await picture().not.toBe(marked.print);
  await tool(expert, 'Put the model together').click();
  await picture().toBe(marked.print);

  // The system takes the graphics card away for a moment.
  await page.locator('#dddW-webglContainer canvas').evaluate(async (canvas: HTMLCanvasElement) => {
    canvas.getContext('webgl2')?.getExtension('WEBGL_lose_context')?.loseContext();
    await new Promise((resolve) => canvas.addEventListener('webglcontextrestored', resolve));
  });
  await picture().toBe(marked.print);

  // Another variant loads, at the second try, and keeps her marks and what she can undo.
  await tool(expert, 'Settings').click();
  const settings = page.getByRole('dialog', { name: 'Viewer settings' });
  await settings.getByRole('combobox', { name: 'Model quality' }).selectOption('Low quality');
  await settings.getByText('Saving will load the model again.').waitFor();
  await inspect(page, 'the settings');
  await page.route('**/getCadModel/*/lq', (route) => route.abort(), { times: 1 });
  await settings.getByRole('button', { name: 'Save' }).click();
  await tool(expert, 'Try again').waitFor();
  await inspect(page, 'a model that did not load');
  const lowVariant = page.waitForResponse('**/getCadModel/*/lq');
  await tool(expert, 'Try again').click();
  await lowVariant;
  await isViewerReady(expert);
  await pixels('pen').toBeGreaterThan(100);
  await tool(expert, 'Undo').click();
  await tool(expert, 'Undo').click();
  await pixels('pen').toBe(0);
  await pixels('card').toBeLessThan(whole.count(COLORS.card) + 300);

  await tool(expert, 'Save scene').click();
  await page.getByRole('textbox', { name: 'Name of the scene' }).fill('Leak');
  await inspect(page, 'saving a scene');
  const saving = page.waitForResponse('**/saveScene');
  await page.keyboard.press('Enter');
  expect((await saving).ok()).toBe(true);
  await page.getByText('The scene was saved.').waitFor();

  // Neither Back nor a call takes what she has done since.
  await page.mouse.click(...ON_MODEL);
  await page.keyboard.press('x');
  await pointAway();
  const opened = await pictureOf(expert);
  await page.evaluate(() => history.back());
  const question = page.getByRole('dialog', { name: 'Unsaved changes' });
  await question.getByRole('button', { name: 'Back' }).click();
  await question.waitFor({ state: 'detached' });
  const technician = await person(platform.address);
  onTestFinished(() => technician.leave());
  await arriveAs(technician, 'technician');
  await ringAndAccept(technician, expert, ['Tara Technician', 'Erik Expert']);
  await viewerOf(expert).waitFor({ state: 'hidden' });

  // What others open lies above the model that she shows them.
  await openLibraryInCall(expert);
  await startButton(expert, 'Pump').click();
  await watchesModel(technician);
  await openFiles(technician);
  await chooseForFile(technician, 'worn-tooth.svg', 'Share', 'In the call');
  await Promise.all([boardOf(expert).waitFor(), boardOf(technician).waitFor()]);
  await press(technician, 'Close', 'Yes');
  await boardOf(expert).waitFor({ state: 'detached' });
  await watchesModel(technician);
  await joinViewer(technician, expert);

  await tool(expert, 'Close').click();
  await hangUpButton(expert).click();
  await viewerOf(expert).waitFor();
  await pointAway();
  await picture().toBe(opened.print);
  expect(errors).toEqual([]);
}, 300_000);

test('on a phone a part is selected, focused and hidden by touch, after a viewer was closed while it loaded', async () => {
  const { somebody: technician, errors } = await inLibrary({ width: 360, height: 740, host: 'android' });
  const { page } = technician;
  const { picture, pixels } = eyesOf(technician);
  const ON_MODEL: Pixel = [120, 390];

  await page.route('**/getCadModel/**', () => {}, { times: 1 });
  const download = page.waitForRequest('**/getCadModel/**');
  await startButton(technician, 'Pump').click();
  await download;
  const givenUp = page.waitForEvent('requestfailed', (request) => request.url().includes('getCadModel'));
  await tool(technician, 'Close').click();
  await Promise.all([givenUp, viewerOf(technician).waitFor({ state: 'detached' })]);

  await startButton(technician, 'Pump').click();
  await isViewerReady(technician);
  await tool(technician, 'Model tools').click();
  await inspect(page, 'the viewer on a phone');
  const boxes = await viewerOf(technician)
    .locator('h2, button:visible, input, #dddW-gamepad .back')
    .evaluateAll((controls) => controls.map((control) => control.getBoundingClientRect()));
  const isCovered = boxes.map((one) =>
    boxes.some(
      (other) =>
        other !== one &&
        other.left < one.right &&
        one.left < other.right &&
        other.top < one.bottom &&
        one.top < other.bottom,
    ),
  );
  expect(isCovered).not.toContain(true);
  expect(Math.max(...boxes.map(({ right }) => right))).toBeLessThanOrEqual(360);

  const whole = await pictureOf(technician);
  await touch(technician, [ON_MODEL]);
  await picture().toBe(whole.print);
  await touch(technician, [ON_MODEL, [122, 391]], 400);
  await pixels('selected').toBeGreaterThan(100);
  await tool(technician, 'Hide the last selected part').click();
  await pixels('selected').toBe(0);

  const focused = await pictureOf(technician);
  await touch(technician, [
    [286, 666],
    [250, 666],
  ]);
  await picture().not.toBe(focused.print);

  // A model may weigh more than all the rest of the page.
  const canvas = await page
    .locator('#dddW-webglContainer canvas')
    .evaluateHandle((element) => new WeakRef(element));
  await tool(technician, 'Close').click();
  const isFreed = () => page.requestGC().then(() => canvas.evaluate((held) => !held.deref()));
  await expect.poll(isFreed, SLOWLY).toBe(true);
  expect(errors).toEqual([]);
});
