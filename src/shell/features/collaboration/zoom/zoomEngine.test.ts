import { expect, test } from 'vitest';

import { adopt, grab, move, pictureAt, pinch, release, UNZOOMED, viewWindow, wheel } from './zoomEngine.ts';

const size = { width: 1000, height: 500 };
const centre = { x: 500, y: 250 };
const turned = (deltas: number[], at = centre, from = UNZOOMED) =>
  deltas.reduce((view, deltaY) => wheel(view, deltaY, at, size), from);
const double = { ...UNZOOMED, zoomed: 2, zoomsteps: 1 };

test.each([
  [[-100], 1.75, 1],
  [[-100, -100, 100], 1.75, 1],
  [Array<number>(10).fill(-100), 8, 9],
  [[-100, 100, 100], 1, 0],
  [[-400, 100], 3.25, 1],
  [[-4000], 8, 1],
])('the wheel turned by %j zooms to %d in %d steps', (deltas, zoomed, zoomsteps) => {
  expect(turned(deltas)).toMatchObject({ zoomed, zoomsteps });
});

test('zooming keeps the point where it began, until all shows again', () => {
  const [first, second] = [
    { x: 200, y: 100 },
    { x: 900, y: 450 },
  ];
  const zoomed = turned([-200], second, turned([-200], first));
  expect(pictureAt(zoomed, first, size)).toEqual(first);
  expect(pictureAt(turned([400, -400], second, zoomed), second, size)).toEqual(second);
});

test.each([
  ['the picture follows the pointer', centre, { x: 540, y: 230 }, { startX: 230, startY: 135 }],
  ['the window stays inside', centre, { x: -5000, y: 5000 }, { startX: 500, startY: 0 }],
  [
    'passing the overview changes nothing',
    { x: 860, y: 450 },
    { x: 900, y: 450 },
    { startX: 230, startY: 125 },
  ],
  ['the overview leads to its point', { x: 930, y: 450 }, { x: 900, y: 470 }, { startX: 100, startY: 200 }],
  ['the overview is kept outside it', { x: 930, y: 450 }, centre, { startX: 0, startY: 0 }],
])('in a drag %s', (_, from, to, { startX, startY }) => {
  const ended = release(move(grab(double, from, size), to, size));
  // The next press starts from there.
  const shown = viewWindow(move(grab(ended, centre, size), centre, size), size);
  expect([shown.startX, shown.startY]).toEqual([expect.closeTo(startX), expect.closeTo(startY)]);
});

test('a pinch zooms about the middle of the fingers', () => {
  const begun = pinch(UNZOOMED, { x: 150, y: 100 }, { x: 250, y: 100 }, size);
  const spread = pinch(begun, { x: 50, y: 100 }, { x: 350, y: 100 }, size);
  expect([begun.zoomed, spread.zoomed]).toEqual([1, 4]);
  expect(pictureAt(spread, { x: 200, y: 100 }, size)).toEqual({ x: 200, y: 100 });
});

test('a second pinch keeps what lies under the fingers, also where they move together', () => {
  const zoomed = turned([-400]);
  const begun = pinch(zoomed, { x: 800, y: 100 }, { x: 900, y: 100 }, size);
  const spread = pinch(begun, { x: 720, y: 120 }, { x: 880, y: 120 }, size);
  const [before, after] = [
    pictureAt(zoomed, { x: 850, y: 100 }, size),
    pictureAt(spread, { x: 800, y: 120 }, size),
  ];
  expect([after.x, after.y]).toEqual([expect.closeTo(before.x), expect.closeTo(before.y)]);
});

test("another member's view cannot lead out of the picture", () => {
  const adopted = adopt(UNZOOMED, { ...double, zoomIn: { x: 9000, y: 9000 } }, size);
  expect(viewWindow(adopted, size)).toMatchObject({ startX: 500, startY: 250, width: 500, height: 250 });
});
