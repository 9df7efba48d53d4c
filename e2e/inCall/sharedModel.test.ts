import { readFile } from 'node:fs/promises';

import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { STEP_FILES } from '../../platform/features/cad/testing.ts';
import { cameraButton } from '../roads/inCall.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { mortalLine } from '../roads/mortalLine.ts';
import { person, type Person } from '../roads/person.ts';
import { hangUpButton, isInConference, open, startCall } from '../roads/roads.ts';
import {
  dragMouse,
  isViewerReady,
  library,
  modelCard,
  pictureOf,
  startButton,
  tool,
  uploadModels,
  viewerOf,
  type Pixel,
} from '../roads/sceneRoads.ts';
import { joinButton, joinViewer, openLibraryInCall, watchesModel } from '../roads/sharedModelRoads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const SLOWLY = { timeout: 60_000 };
const ASSEMBLY = `${STEP_FILES}/cax-if/as1-oc-214.stp`;
const ON_MODEL: Pixel = [400, 296];

async function newcomer(line = mortalLine()) {
  const somebody = await person(platform.address, { width: 800, height: 560, standIns: [line.standIn] });
  onTestFinished(() => somebody.leave());
  return somebody;
}

async function sightOf(somebody: Person) {
  await viewerOf(somebody).getByRole('heading').hover();
  return (await pictureOf(somebody)).print;
}

/** Resolves with what all of them see, once that is something new. */
async function allSee(members: Person[], before = '') {
  let sights: string[] = [];
  await expect
    .poll(async () => {
      sights = await Promise.all(members.map(sightOf));
      return sights.every((sight) => sight !== before && sight === sights[0]);
    }, SLOWLY)
    .toBe(true);
  return sights[0]!;
}

async function label({ page: { keyboard, mouse } }: Person) {
  await keyboard.down('Control');
  await mouse.click(...ON_MODEL);
  await keyboard.up('Control');
  await keyboard.type('Loose');
  await keyboard.press('Enter');
}

async function draw(somebody: Person) {
  await tool(somebody, 'Draw on the model').click();
  await dragMouse(somebody, ON_MODEL, [520, 330]);
  await tool(somebody, 'Draw on the model').click();
}

/** A call in which the expert has uploaded a model and started it. */
async function showsOwnModel(name: string) {
  const line = mortalLine();
  const [guest, expert] = await Promise.all([newcomer(), newcomer(line)]);
  const link = await startCall(guest, expert);
  await openLibraryInCall(expert);
  await uploadModels(expert, { [name]: await readFile(ASSEMBLY) });
  await modelCard(expert, name).getByText('Status: Ready').waitFor(SLOWLY);
  await startButton(expert, name).click();
  await isViewerReady(expert);
  return { guest, expert, line, link };
}

test('an expert shows her own model in a call, a guest works on it with her, and the scene is kept', async () => {
  const { guest, expert, line } = await showsOwnModel('bracket.stp');
  const { page } = expert;
  await watchesModel(guest);
  await Promise.all([
    page.locator('.reactPulsatingPointer').waitFor({ state: 'attached' }),
    guest.widgets.locator('.pointer-area').click(),
  ]);

  await joinViewer(guest, expert);
  const both = [expert, guest];
  let sight = await allSee(both);
  for (const step of [
    () => guest.page.mouse.click(...ON_MODEL),
    () => tool(expert, 'Hide the last selected part').click(),
    () => draw(guest),
    () => label(expert),
    () => tool(guest, 'Explode the model').click(),
    async () => {
      line.cut();
      await tool(expert, 'Turn about the Y axis').click();
    },
    () => tool(guest, 'Turn about the Y axis').click(),
  ]) {
    await step();
    sight = await allSee(both, sight);
  }

  await tool(expert, 'Save scene').click();
  await page.getByRole('textbox', { name: 'Name of the scene' }).fill('Loose bolt');
  await page.keyboard.press('Enter');
  await page.getByText('The scene was saved.').waitFor();

  await tool(expert, 'Close').click();
  for (const member of both) await viewerOf(member).waitFor({ state: 'detached' });
  await joinButton(guest).waitFor({ state: 'detached' });
  await cameraButton(guest, false).click();
  await expert.seesMovingPicture();

  await modelCard(expert, 'bracket.stp').getByRole('button', { name: 'Scenes' }).click();
  await page.getByRole('button', { name: 'Loose bolt' }).click();
  await page.getByRole('button', { name: 'Open the scene' }).click();
  await joinViewer(guest, expert);
  expect(await allSee(both)).toBe(sight);
}, 300_000);

test('who comes late through the lobby sees just the same, until the viewer goes with its owner', async () => {
  const { guest, expert, link } = await showsOwnModel('flange.stp');
  const bare = await sightOf(expert);
  await draw(expert);
  await label(expert);
  await tool(expert, 'Explode the model').click();
  await tool(expert, 'Turn about the Y axis').click();

  const late = await newcomer();
  await open(late, link);
  await late.widgets.getByRole('textbox').fill('Lou');
  await late.widgets.getByRole('button', { name: 'Agree' }).click();
  await tool(expert, 'Accept').click();
  await isInConference(late);
  await watchesModel(late);
  await joinViewer(late, expert);
  await allSee([expert, late], bare);

  await tool(expert, 'Close').click();
  const question = expert.page.getByRole('dialog', { name: 'Unsaved changes' });
  await question.getByRole('button', { name: 'Close' }).click();
  await library(expert).getByRole('button', { name: 'Close', exact: true }).click();
  await hangUpButton(expert).click();
  await viewerOf(late).waitFor({ state: 'detached', ...SLOWLY });
  for (const member of [guest, late]) await joinButton(member).waitFor({ state: 'detached' });
  await cameraButton(guest, false).click();
  await late.seesMovingPicture();
  await hangUpButton(late).click({ trial: true });
}, 300_000);
