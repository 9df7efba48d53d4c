import { readFile } from 'node:fs/promises';

import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { STEP_FILES } from '../platform/features/cad/testing.ts';
import { cameraButton } from './inCall.ts';
import { type LocalPlatform, startPlatform } from './localPlatform.ts';
import { person, type Person } from './person.ts';
import { hangUpButton, isInConference, open, startCall } from './roads.ts';
import {
  dragMouse,
  isViewerReady,
  modelCard,
  pictureOf,
  startButton,
  tool,
  uploadModels,
  viewerOf,
  type Pixel,
} from './sceneRoads.ts';
import { joinButton, joinViewer, openLibraryInCall } from './sharedModelRoads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const SLOWLY = { timeout: 60_000 };
const ASSEMBLY = `${STEP_FILES}/cax-if/as1-oc-214.stp`;
const ON_MODEL: Pixel = [400, 296];

async function newcomer() {
  const somebody = await person(platform.address, { width: 800, height: 560 });
  onTestFinished(() => somebody.leave());
  return somebody;
}

/** Runs in a page: whether the call's video has the colour of the viewer's sky in its corner. */
function showsSky(videos: HTMLVideoElement[]) {
  const pen = new OffscreenCanvas(20, 20).getContext('2d')!;
  return videos.some((video) => {
    pen.drawImage(video, 0, 0, 20, 20);
    const { data } = pen.getImageData(1, 1, 1, 1);
    return [0xc0, 0xd0, 0xe0].every((share, channel) => Math.abs(data[channel]! - share) < 25);
  });
}

const watchesModel = ({ widgets }: Person) =>
  expect.poll(() => widgets.locator('video').evaluateAll(showsSky), SLOWLY).toBe(true);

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

test('an expert shows her own model in a call, two guests work on it with her, and the scene is kept', async () => {
  const [guest, expert, late] = await Promise.all([newcomer(), newcomer(), newcomer()]);
  const link = await startCall(guest, expert);
  const { page } = expert;
  await openLibraryInCall(expert);
  await uploadModels(expert, { 'bracket.stp': await readFile(ASSEMBLY) });
  await modelCard(expert, 'bracket.stp').getByText('Status: Ready').waitFor(SLOWLY);
  await startButton(expert, 'bracket.stp').click();
  await isViewerReady(expert);
  await watchesModel(guest);
  await Promise.all([
    page.locator('.reactPulsatingPointer').waitFor({ state: 'attached' }),
    guest.widgets.locator('.pointer-area').click(),
  ]);

  await joinViewer(guest, expert);
  const both = [expert, guest];
  let sight = await allSee(both);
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
  for (const step of [
    () => guest.page.mouse.click(...ON_MODEL),
    () => tool(expert, 'Hide the last selected part').click(),
    () => draw(guest),
    () => label(expert),
    () => tool(guest, 'Explode the model').click(),
    () => tool(expert, 'Turn about the Y axis').click(),
  ]) {
    await step();
    sight = await allSee(both, sight);
  }

  await tool(expert, 'Save scene').click();
  await page.getByRole('textbox', { name: 'Name of the scene' }).fill('Loose bolt');
  await page.keyboard.press('Enter');
  await page.getByText('The scene was saved.').waitFor();

  // The guest watches again. A colleague comes through the lobby, and sees just the same.
  await tool(guest, 'Close').click();
  await watchesModel(guest);
  await open(late, link);
  await late.widgets.getByRole('textbox').fill('Lou');
  await late.widgets.getByRole('button', { name: 'Agree' }).click();
  // The viewer covers the lobby's question.
  await expert.widgets.getByRole('button', { name: 'Accept' }).dispatchEvent('click');
  await isInConference(late);
  await watchesModel(late);
  await joinViewer(late, expert);
  expect(await allSee([expert, late])).toBe(sight);

  await tool(expert, 'Close').click();
  for (const member of [expert, late]) await viewerOf(member).waitFor({ state: 'detached' });
  await joinButton(guest).waitFor({ state: 'detached' });
  await cameraButton(guest, false).click();
  await Promise.all([expert.seesMovingPicture(), late.seesMovingPicture()]);

  await modelCard(expert, 'bracket.stp').getByRole('button', { name: 'Scenes' }).click();
  await page.getByRole('button', { name: 'Loose bolt' }).click();
  await page.getByRole('button', { name: 'Open the scene' }).click();
  await joinViewer(guest, expert);
  expect(await allSee(both)).toBe(sight);

  // With its owner the viewer goes, and the call goes on.
  await page.close();
  await viewerOf(guest).waitFor({ state: 'detached', ...SLOWLY });
  await cameraButton(late, false).click();
  await guest.seesMovingPicture();
  await hangUpButton(guest).click({ trial: true });
}, 300_000);
