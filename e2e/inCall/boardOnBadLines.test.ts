import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { boardOf, colorAt, drag, openSnapshotOnBoard, press, type Spot } from '../roads/boardRoads.ts';
import { chooseForFile, openFiles } from '../roads/fileRoads.ts';
import { joinAsGuest } from '../roads/inCall.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { mortalLine } from '../roads/mortalLine.ts';
import { person, type Person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';
import { openFromMenu } from '../roads/settingsRoads.ts';

const lines = [mortalLine(), mortalLine(), mortalLine()];
let platform: LocalPlatform;
let three: Person[];
let link: string;

beforeAll(async () => {
  platform = await startPlatform();
  three = await Promise.all(lines.map(({ standIn }) => person(platform.address, { standIns: [standIn] })));
  const [kim, erik, lea] = three as [Person, Person, Person];
  link = await startCall(kim, erik);
  await joinAsGuest(lea, 'Lea', link, erik);
});
afterAll(async () => {
  await Promise.all(three.map(({ leave }) => leave()));
  await platform.close();
});

const [BLUE, MAGENTA, GREEN] = ['#2020df', '#df20df', '#20df20'];
/** A line that is dead without a word is found out after 13 s. */
const PATIENTLY = { timeout: 60_000 };
const CROSSING: Spot = [50, 50];
const OWN: Spot[] = [
  [20, 20],
  [20, 30],
  [20, 80],
  [20, 70],
];

const colorsOf = (somebody: Person, spots: Spot[]) =>
  Promise.all(spots.map((spot) => colorAt(somebody, spot).catch(() => 'no board')));

test.each([
  ['a snapshot', (expert: Person) => openSnapshotOnBoard(expert)],
  ['an empty board', (expert: Person) => openFromMenu(expert, 'Whiteboard')],
  [
    'a shared picture',
    async (expert: Person) => {
      await openFiles(expert);
      await chooseForFile(expert, 'worn-tooth.svg', 'Share', 'In the call');
    },
  ],
])('on slow and dying lines everybody has the same on %s, also who joins in the middle', async (_, open) => {
  const [kim, erik, lea] = three as [Person, Person, Person];
  await open(erik);
  await Promise.all(three.map((one) => boardOf(one).waitFor()));
  await press(kim, 'Colour', 'Blue', 'Line width', 'Pen size 5', 'Line width');
  await press(erik, 'Colour', 'Magenta', 'Line width', 'Pen size 5', 'Line width');
  await press(lea, 'Colour', 'Green', 'Line width', 'Pen size 5', 'Line width');

  for (const line of lines) line.slowDown(400);
  await Promise.all([
    drag(kim, [40, 50], [60, 50]),
    drag(erik, [50, 40], [50, 60]),
    drag(lea, [40, 40], [60, 60]),
  ]);
  lines[0]!.enterLift();
  await drag(kim, [10, 20], [30, 20]);
  await drag(erik, [10, 30], [30, 30]);
  const max = await person(platform.address);
  onTestFinished(max.leave);
  await joinAsGuest(max, 'Max', link, erik);
  await kim.page.getByText('No connection.').waitFor(PATIENTLY);
  await drag(kim, [10, 70], [30, 70]);
  await drag(lea, [10, 80], [30, 80]);
  lines[0]!.leaveLift();

  const all = [...three, max];
  for (const one of all)
    await expect.poll(() => colorsOf(one, OWN), PATIENTLY).toEqual([BLUE, MAGENTA, GREEN, BLUE]);
  // Where the strokes cross, the last one lies on top.
  const tops = await Promise.all(all.map((one) => colorAt(one, CROSSING)));
  expect(new Set(tops).size).toBe(1);

  for (const line of lines) line.slowDown(0);
  await press(max, 'More', 'Clear');
  for (const one of all) await expect.poll(() => colorsOf(one, OWN), PATIENTLY).not.toContain(BLUE);
  await press(erik, 'Close', 'Yes', 'Do not save');
  for (const one of all) await boardOf(one).waitFor({ state: 'detached' });
});
