import { expect, test } from 'vitest';

import type { CadModelDescriptor } from '../../../../protocol/cadModels.ts';
import { isSameGeometry } from './alike.ts';
import { clearBackground, cropBox, framing } from './cutOut.ts';
import { explodedPlaces } from './explosion.ts';
import { isHeavy, lightQuality } from './invitation.ts';
import { sharedBand } from './peers.ts';
import { strokeLine } from './strokePoints.ts';
import { after, at, explode, select } from './testing.ts';

test.each([
  [at(3, 2, 1), true],
  [at(2, 1, 3), true],
  [at(3, 1, 2), true],
  [at(1, 3, 2), true],
  [at(1.009, 2, 3), true],
  [at(1.011, 2, 3), false],
  [at(1, 2, 2), false],
])('a box of 1, 2 and 3 and one of %o have the same shape: %s', (extents, isSame) => {
  expect(isSameGeometry(at(1, 2, 3), extents, 2)).toBe(isSame);
});

test('parts move away from the middle, and from a selected part once there is one', () => {
  const centres = [at(300), at(-100)];
  const middle = at(1);
  /** Where the parts' centres stand, as seen from the model's middle. */
  function places(...commands: Parameters<typeof after>[0]) {
    const placeOf = explodedPlaces(after(commands).explosion, middle, (part) => centres[part]);
    return centres.map((centre) => placeOf(centre).x + centre.x * 0.01);
  }
  const near = (...values: number[]) => values.map((value) => expect.closeTo(value));
  expect(places()).toEqual(near(2, -2));
  expect(places(explode(10))).toEqual(near(6, -6));
  expect(places(explode(5), select(0), explode(10))).toEqual(near(4, -8));
  expect(places(explode(5), select(0), explode(0))).toEqual(near(2, -2));
});

test('a stroke loses a detour, and is lifted towards its author', () => {
  const line = strokeLine([at(0), at(1), at(9), at(2), at(1.5)], at(0, 0, 1));
  expect(line).toEqual([0, 1, 2, 1.5].map((x) => at(x, 0, 1)));
});

test('the band is what the narrowest ready member sees', () => {
  const wide = { width: 1920, height: 1080 };
  const upright = { id: 'b', rdy: true, width: 1080, height: 1920 } as const;
  const others = [{ id: 'a', rdy: true, ...wide } as const, { id: 'c', rdy: false } as const];
  expect(sharedBand([...others, upright], wide)).toBe(607.5);
  expect(sharedBand(others, wide)).toBeUndefined();
});

test.each<[Partial<CadModelDescriptor>, string, boolean]>([
  [{}, '0', false],
  [{ time: ' - 40 s' }, '1', false],
  [{ time: 'unknown' }, '1', false],
  [{ time: undefined, totalMeshes: 5000 }, '0', false],
  [{ quality: '2' }, '2', false],
  [{ totalMeshes: 600 }, '2', false],
  [{ totalMeshes: 600, lq: false }, '1', false],
  [{ totalMeshes: 1000, lq: null, mix: false }, '0', true],
  [{ time: ' - 301 s' }, '2', true],
])('a phone loads %o in quality %s, with the lowest settings: %s', (change, quality, isUltraLow) => {
  const model = {
    id: 'm',
    quality: '0',
    totalMeshes: 150,
    time: ' - 20 s',
    lq: true,
    mix: true,
    ...change,
  } as const;
  expect([lightQuality(model), isHeavy(model)]).toEqual([quality, isUltraLow]);
});

/** "." is background, "#" a part, "o" a part in the very colour of the usual background. */
function photo(rows: string[], background: number[]) {
  const colors: Record<string, number[]> = { '.': background, '#': [9, 9, 9], o: [192, 208, 224] };
  const data = new Uint8ClampedArray(
    rows.flatMap((row) => row.split('').flatMap((dot) => [...colors[dot]!, 255])),
  );
  return { data, width: rows[0]!.length, height: rows.length };
}

test.each([
  [['......', '.#....', '...o..', '......'], { left: 2, top: 2, right: 4, bottom: 3 }],
  [['...#', '....', '####'], { left: 1, top: 1, right: 4, bottom: 3 }],
])('a picture %j is cut to %o', (rows, box) => {
  const usual = photo(rows, [192, 208, 224]);
  clearBackground(usual, photo(rows, [250, 250, 250]));
  expect(cropBox(usual)).toEqual(box);
});

test('a thumbnail is a square with the model in its middle; a picture has the size of the model', () => {
  const box = { left: 20, top: 30, right: 398, bottom: 208 };
  expect(framing(box, 'thumbnail')).toEqual({
    output: { width: 200, height: 200 },
    from: [9, 19, 400, 200],
    to: [0, 50, 200, 100],
  });
  expect(framing(box, 'picture')).toEqual({
    output: { width: 378, height: 178 },
    from: [19, 29, 380, 180],
    to: [0, 0, 378, 178],
  });
});
