// Plays the product and writes the README's pictures into docs/.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterAll, beforeAll, onTestFinished, test } from 'vitest';

import { onScreen, openSnapshotOnBoard, press } from '../roads/boardRoads.ts';
import { openChat } from '../roads/chatRoads.ts';
import { openHistory } from '../roads/historyRoads.ts';
import { cameraButton } from '../roads/inCall.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs, ringAndAccept } from '../roads/roads.ts';
import { openRun, press as pressInRun, sees } from '../roads/runRoads.ts';
import {
  dragMouse,
  isViewerReady,
  openModels,
  pictureOf,
  startButton,
  tool,
  viewerOf,
} from '../roads/sceneRoads.ts';
import { makeFilm } from './film.ts';
import { saveSheet } from './sheet.ts';

const PHONE = { width: 360, height: 740 };

/**
 * Both are shared by all tests here; the folder holds the film that stands in for a camera.
 */
let platform: LocalPlatform;
let folder: string;
beforeAll(async () => {
  platform = await startPlatform();
  folder = await mkdtemp(join(tmpdir(), 'pictures-'));
});
afterAll(async () => {
  await platform.close();
  await rm(folder, { recursive: true });
});

type Theme = 'light' | 'dark';

/**
 * Brings a person to the product under the given name and theme, and returns once the notice about
 * the video quality has come and gone. The person leaves when the test ends, even if a step in
 * here fails.
 */
async function come(name: string, theme: Theme, equipment: Parameters<typeof person>[1] = {}) {
  // equipment comes last, so a caller can override the sharpness.
  const somebody = await person(platform.address, { sharpness: 2, ...equipment });
  onTestFinished(somebody.leave);
  // The script runs before those of each page loaded from now on, so the theme is stored when the
  // product starts. The value is JSON, so dark is kept with its quotes.
  await somebody.page.addInitScript(
    (chosen) => localStorage.setItem('ngStorage-theme', JSON.stringify(chosen)),
    theme,
  );
  const quality = somebody.page.getByText(/^Video quality is set/);
  // The wait starts before the arrival and is awaited only after the click, so a notice that shows
  // early is not missed.
  const isTold = quality.waitFor({ timeout: 90_000 });
  await arriveAs(somebody, name);
  await somebody.page.getByRole('button', { name: 'OK', exact: true }).click();
  await isTold;
  await quality.waitFor({ state: 'hidden' });
  return somebody;
}

/**
 * The style applies only while the picture is taken. With animations disabled, finite ones are
 * brought to their end, so nothing is caught half faded.
 */
const photograph = ({ page }: Person, animations: 'allow' | 'disabled' = 'allow') =>
  // Every fresh page says how good the line is.
  page.screenshot({ animations, style: '.notice { visibility: hidden }', timeout: 60_000 });

test('the phone', async () => {
  const [technician, worker, expert] = await Promise.all([
    come('technician', 'light', PHONE),
    come('lead', 'dark', PHONE),
    come('expert', 'dark', PHONE),
  ]);
  await openChat(technician, 'Press line 4');
  // It may still fade in.
  const chat = await photograph(technician, 'disabled');
  // The chat picture is already in memory, so the same technician can go on to a second screen.
  await technician.visit('/products');
  await technician.widgets.getByRole('searchbox').fill('Power');
  await pressInRun(technician, 'Power unit HP 180');

  await openRun(worker, 'Change the hydraulic filter');
  await pressInRun(worker, 'Start');
  await worker.widgets.getByRole('checkbox').check();
  await pressInRun(worker, 'Next', 'Next');
  await sees(worker, 'Replace the element');
  // Waits until the picture can be painted, and fails the test if it cannot be decoded; otherwise
  // the photograph might show an empty frame.
  await worker.widgets.locator('.run-picture img').evaluate((image: HTMLImageElement) => image.decode());

  await openHistory(expert);
  await saveSheet('phone', 880, 440, [
    { picture: await photograph(technician), frame: 'phone', width: 200 },
    { picture: await photograph(worker), frame: 'phone', width: 200 },
    { picture: chat, frame: 'phone', width: 200 },
    { picture: await photograph(expert), frame: 'phone', width: 200 },
  ]);
});

test('a 3D model', async () => {
  const expert = await come('expert', 'light', { width: 1000, height: 620 });
  await openModels(expert);
  await startButton(expert, 'Gearbox').click();
  await isViewerReady(expert);
  await tool(expert, 'Assembly tree').click();
  await tool(expert, 'Close help').click();

  // The gears alone, a bit from above, nearer and beside the tree.
  const { page } = expert;
  await page.getByRole('tree').focus();
  await page.keyboard.press('Home');
  // Each turn goes one row down from the first. Space is pressed on the first, second and sixth of
  // these rows, those marked as not shown. By the usual keys of a tree, ArrowLeft closes an open
  // branch, so the next ArrowDown passes over its children.
  for (const isShown of [false, false, true, true, true, false])
    for (const key of ['ArrowDown', ...(isShown ? [] : ['Space']), 'ArrowLeft'])
      await page.keyboard.press(key);
  await dragMouse(expert, [800, 500], [700, 540]);
  // Wheel events go to whatever lies under the pointer, so it has to be over the model first.
  await page.mouse.move(345, 230);
  for (let step = 0; step < 9; step++) await page.mouse.wheel(0, -100);
  // Moves the pointer off the model before the photograph.
  await viewerOf(expert).getByRole('heading').hover();
  await pictureOf(expert);
  await saveSheet('model', 440, 290, [{ picture: await photograph(expert), frame: 'screen', width: 416 }]);
});

// The last one: the newest call leads the history.
test('a call, and its whiteboard', async () => {
  const film = join(folder, 'machine.mjpeg');
  // The film must be complete before the technician comes, whose equipment names its path.
  await makeFilm(film);
  const [technician, expert] = await Promise.all([
    come('technician', 'light', { ...PHONE, film }),
    come('expert', 'light', { width: 1100, height: 690 }),
  ]);
  await ringAndAccept(technician, expert, ['Tara Technician', 'Erik Expert']);
  await cameraButton(technician, false).click();
  await expert.seesMovingPicture();

  // The ripples stand still late in their second.
  for (const { page } of [technician, expert])
    await page
      .frame('rc-frame')!
      .addStyleTag({ content: '.pointer { animation-play-state: paused; animation-delay: -0.7s }' });
  const area = expert.widgets.locator('.pointer-area');
  const { width, height } = (await area.boundingBox())!;
  // The position counts from the corner of the area: in one of 1000 by 600 the click lands at 650,
  // 408.
  await area.click({ position: { x: width * 0.65, y: height * 0.68 } });
  // The mark has to reach the other side of the call first, as both screens go into the picture.
  await technician.widgets.locator('.pointer').waitFor({ state: 'attached' });
  await expert.widgets.getByText(/^Camera has been claimed/).waitFor({ state: 'hidden' });
  await saveSheet('call', 880, 500, [
    { picture: await photograph(expert), frame: 'screen', width: 740 },
    { picture: await photograph(technician), frame: 'phone in-front', width: 200 },
  ]);

  // The call goes on, so the board opens on a snapshot from it; the sheet of the call had to be
  // made before.
  await openSnapshotOnBoard(expert, technician);
  await press(expert, 'Colour', 'Red', 'Line width', 'Pen size 5', 'Line width');
  const { mouse } = expert.page;
  for (let step = 0; step <= 40; step++) {
    // Step 38 closes the circle and two more go on for about 19 degrees, so the ends of the stroke
    // overlap without a gap.
    const angle = (step / 38) * 2 * Math.PI;
    const { x, y } = await onScreen(expert, [65 + 14 * Math.cos(angle), 67 + 14 * Math.sin(angle)]);
    await mouse.move(x, y);
    // The button goes down only at the first point, 79 and 67, or a line would lead there from
    // wherever the pointer was.
    if (step === 0) await mouse.down();
  }
  await mouse.up();
  await expert.page.getByText('Snapshot taken.').waitFor({ state: 'hidden' });
  await saveSheet('whiteboard', 440, 290, [
    { picture: await photograph(expert), frame: 'screen', width: 416 },
  ]);
});
