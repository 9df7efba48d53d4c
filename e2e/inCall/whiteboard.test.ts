import sharp from 'sharp';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import {
  boardButton,
  boardOf,
  colorAt,
  drag,
  onScreen,
  openSnapshotOnBoard,
  press,
  swipe,
  type Spot,
} from '../roads/boardRoads.ts';
import { tapCallMessages } from '../roads/inCall.ts';
import { inspect } from '../roads/inspect.ts';
import { focusedName } from '../roads/keyRoads.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { hangUpButton, startCall } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

async function call(customers?: Parameters<typeof person>[1]) {
  const [customer, expert] = await Promise.all([
    person(platform.address, customers),
    person(platform.address),
  ]);
  onTestFinished(async () => void (await Promise.all([customer.leave(), expert.leave()])));
  const tell = await tapCallMessages(expert);
  await startCall(customer, expert);
  const both = [customer, expert];
  const bothSee = (color: string, spot: Spot) =>
    expect
      .poll(() => Promise.all(both.map((one) => colorAt(one, spot))), { timeout: 15_000 })
      .toEqual([color, color]);
  return { customer, expert, bothSee, tell };
}

const [BLUE, MAGENTA, WHITE] = ['#2020df', '#df20df', '#ffffff'];
const isGone = (somebody: Person) => boardOf(somebody).waitFor({ state: 'detached' });

test('a snapshot goes onto the board, each side draws, and the whole picture is saved though it is zoomed', async () => {
  const { customer, expert, bothSee } = await call({ width: 900, height: 1000 });
  await openSnapshotOnBoard(expert, customer);
  await press(expert, 'Colour', 'Blue', 'Line width', 'Pen size 5');
  await drag(expert, [10, 80], [40, 80]);
  await press(customer, 'Colour', 'Magenta', 'Line width', 'Pen size 5', 'Line width');
  await drag(customer, [60, 50], [90, 50]);
  await bothSee(BLUE, [25, 80]);
  await bothSee(MAGENTA, [75, 50]);

  const { x, y } = await onScreen(expert, [96, 50]);
  await expert.page.mouse.move(x, y);
  await expert.page.mouse.wheel(0, -400);
  await bothSee(MAGENTA, [2, 50]);

  await expert.page.route('**/api/snapshots/save', (route) => route.fulfill({ status: 500 }), { times: 1 });
  await press(expert, 'More', 'Save');
  await expert.page.getByText('The whiteboard could not be saved.').waitFor();
  const upload = expert.page.waitForRequest('**/api/snapshots/save');
  await press(expert, 'Try again');
  await expert.page.getByText('Whiteboard saved.').waitFor();
  const saved = sharp(Buffer.from((await upload).postDataJSON().data.split(',')[1], 'base64'));
  const { width, height } = await saved.metadata();
  const spot = { left: Math.round(width * 0.25), top: Math.round(height * 0.8), width: 1, height: 1 };
  const [, green, blue] = await saved.extract(spot).raw().toBuffer();
  expect(blue! - green!).toBeGreaterThan(120);

  await press(expert, 'Close', 'Yes');
  await Promise.all([isGone(customer), isGone(expert)]);
  await expert.seesMovingPicture();
  // The conference has learnt of the end: the next snapshot opens a board again.
  await openSnapshotOnBoard(expert, customer);

  // In a low window the call's buttons stand beside those that switch the view.
  await expert.page.setViewportSize({ width: 740, height: 360 });
  await press(expert, 'Switch view: Show only the shared content');
  await boardButton(expert, 'Hang up').click({ trial: true });
  await press(expert, 'Side by side');
  await expert.page.setViewportSize({ width: 1280, height: 800 });

  await drag(expert, [10, 80], [40, 80]);
  await hangUpButton(expert).click();
  const lateUpload = expert.page.waitForRequest('**/api/snapshots/save');
  await press(expert, 'Save');
  await expert.page.getByText('Whiteboard saved.').waitFor();
  expect((await lateUpload).postDataJSON().callID).toMatch(/./);

  // Over the board the customer reads who is left, and can go, too.
  await customer.page.getByText('You are the only participant in this conference.').waitFor();
  await boardButton(customer, 'Hang up').click();
  await customer.page.waitForURL(`${platform.address}/`);
});

test("on an empty board every tool lands on the same spot, by a guest's finger too, and the camera comes back", async () => {
  const { customer, expert, bothSee } = await call({ width: 360, height: 740 });
  await expert.widgets.getByRole('button', { name: 'Main menu' }).click();
  await expert.page.getByText('Whiteboard', { exact: true }).click();
  await Promise.all([boardOf(customer).waitFor(), boardOf(expert).waitFor()]);

  await press(expert, 'Colour', 'Blue', 'Drawing tool', 'Rectangle', 'Drawing tool');
  await drag(expert, [40, 40], [20, 20]);
  await bothSee(BLUE, [20, 30]);
  await press(expert, 'Drawing tool', 'Circle', 'Drawing tool');
  await drag(expert, [70, 30], [80, 30]);
  await bothSee(BLUE, [70, 40]);
  await press(expert, 'Drawing tool', 'Arrow');
  await drag(expert, [10, 90], [50, 90]);
  await bothSee(BLUE, [30, 90]);
  await press(expert, 'Text');
  // However long a text is, both its ends are on the board.
  await expert.page.keyboard.insertText('█'.repeat(30));
  await inspect(expert.page, 'the text editor');
  await press(expert, 'More');
  await bothSee(BLUE, [50, 49]);
  await bothSee(WHITE, [1, 49]);

  await press(expert, 'Clear');
  await bothSee(WHITE, [20, 30]);
  await press(expert, 'Undo');
  await bothSee(BLUE, [20, 30]);

  const { y: first } = (await boardButton(customer, 'Zoom and move').boundingBox())!;
  expect((await boardButton(customer, 'Close').boundingBox())!.y).toBe(first);
  await press(customer, 'Colour', 'Magenta');
  await inspect(customer.page, 'the board on a phone');
  await press(customer, 'Zoom and move');
  await swipe(
    customer,
    [
      [45, 50],
      [42, 50],
    ],
    [
      [55, 50],
      [58, 50],
    ],
  );
  await bothSee(WHITE, [20, 30]);
  await press(customer, 'Draw');
  // Two fingers zoom there, too.
  await swipe(
    customer,
    [
      [42, 50],
      [47, 50],
    ],
    [
      [58, 50],
      [53, 50],
    ],
  );
  await bothSee(BLUE, [20, 30]);
  await swipe(customer, [
    [10, 70],
    [40, 70],
  ]);
  await bothSee(MAGENTA, [20, 70]);

  await press(customer, 'Close', 'Yes');
  await press(expert, 'Do not save');
  await Promise.all([isGone(customer), isGone(expert)]);
  await expert.seesMovingPicture();
});

test('keys alone draw, and afterwards go on in the call', async () => {
  const { customer, expert, bothSee } = await call();
  const { keyboard } = expert.page;
  const type = async (key: string, times = 1) => {
    for (let time = 0; time < times; time++) await keyboard.press(key);
  };
  await expert.widgets.getByRole('button', { name: 'Snapshot', exact: true }).focus();
  await type('Enter');
  await expert.widgets.getByRole('button', { name: 'Open in whiteboard' }).press('Enter');
  await Promise.all([customer, expert].map((one) => boardOf(one).waitFor()));
  await press(expert, 'Colour', 'Blue', 'Colour', 'Zoom in', 'Zoom out');
  await type('Tab', 2);
  await type('ArrowUp', 5);
  await type('Enter');
  await type('ArrowRight', 8);
  await type('Enter');
  await bothSee(BLUE, [66, 30]);

  await boardButton(expert, 'Close').press('Enter');
  await boardButton(expert, 'Yes').press('Enter');
  await boardButton(expert, 'Do not save').press('Enter');
  await expect.poll(() => expert.page.evaluate(focusedName)).toBe('Snapshot');
});

test.each([
  [{ host: 'ios', width: 360, height: 740 }, 'Start whiteboard', 'png'],
  [{ model: 'M400', width: 640, height: 360 }, 'Share', 'png'],
  [{}, 'Start whiteboard', 'jpeg'],
] as const)('a snapshot that is asked of %j goes onto the board', async (equipment, answer, format) => {
  const { customer, expert, tell } = await call(equipment);
  // The sender may see their picture later than the other side.
  await customer.widgets.locator('.pointer-area').waitFor();
  await tell('conference', { action: 'REMOTESNAPSHOT' });
  expect(await customer.page.locator('#photo').getAttribute('src')).toMatch(`data:image/${format};base64,`);
  await inspect(customer.page, 'the snapshot dialog');
  await press(customer, answer);
  await Promise.all([boardOf(customer).waitFor(), boardOf(expert).waitFor()]);
  await press(expert, 'Close', 'Yes');
  await isGone(customer);
  await expert.seesMovingPicture();
  // Two keys lead to the next snapshot with one press, and to nothing that the others would notice.
  if (customer.wearsGlasses)
    await expect.poll(() => customer.page.evaluate(focusedName), { timeout: 10_000 }).toBe('Snapshot');
});
