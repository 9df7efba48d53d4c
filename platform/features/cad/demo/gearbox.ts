/*
 * Draws a gearbox as a tree of named parts and hands it to toArchives, with rounder or coarser
 * shapes for each variant. Each part's matrix places it straight in the model's coordinates, with
 * the shafts along z and y pointing up; groups carry no place of their own. Sizes and places
 * depend on each other across the groups, since parts are stacked face to face. Gears mesh because
 * their shafts stand as far apart as the two radii add up to: from -190 to -50 is 140, which is 40
 * + 100.
 */
import { toArchives, type Paint } from '../convert/archives.ts';
import type { Group, Member } from '../convert/assembly.ts';
import type { Report } from '../convert/job.ts';
import { around, FACING, PAINTS, part, shapesOf } from './shapes.ts';

/**
 * Sides of a full circle. The variants differ in this alone, so they have the same parts under the
 * same names.
 */
const STEPS = { hq: 32, mix: 16, lq: 8 };

/** The shafts, each with its gears (teeth, radius and place) and the side on which it leaves the housing. */
const SHAFTS = [
  {
    name: 'Input',
    x: -190,
    radius: 16,
    out: 1,
    gears: [{ teeth: 16, radius: 40, z: 40, paint: PAINTS.copper }],
  },
  {
    name: 'Intermediate',
    x: -50,
    radius: 20,
    out: 0,
    gears: [
      { teeth: 40, radius: 100, z: 40, paint: PAINTS.brass },
      { teeth: 18, radius: 54, z: -40, paint: PAINTS.copper },
    ],
  },
  {
    name: 'Output',
    x: 130,
    radius: 26,
    out: -1,
    gears: [{ teeth: 42, radius: 126, z: -40, paint: PAINTS.brass }],
  },
];

/**
 * The side is a sign that multiplies z, and the facing turns the cover bolts so that their heads
 * point away from the housing.
 */
const SIDES = [
  { name: 'Front', side: 1, facing: FACING.front },
  { name: 'Rear', side: -1, facing: FACING.back },
];

const group = (name: string, ...members: Member<Paint>[]): Group<Paint> => ({ name, members });

/** A two-stage spur gearbox of 300 parts, in millimetres. */
function gearbox(steps: number): Member<Paint>[] {
  const { ball, block, bolt, gear, nut, ring, rod, wall } = shapesOf(steps);
  const { blue, lightBlue, steel, darkSteel, brass, red, rubber, glass } = PAINTS;
  // Built once a call and shared by all the parts that use them, whose places are in their own
  // matrices. Changing one of these geometries in place would change each of those parts.
  const [smallBolt, largeBolt, smallWasher, bearingBall] = [
    bolt(8, 22),
    bolt(16, 60),
    ring(9, 4, 2),
    ball(5),
  ];

  function shaftOf({ name, x, radius, out, gears }: (typeof SHAFTS)[number]) {
    // Outwards along z, a cover 10 deep at 115 fills 110 to 120, its washers 120 to 122, and the
    // bolts' heads start at 122. An out of 0 matches neither side, so that shaft gets two closed
    // covers and no seal.
    const ends = SIDES.flatMap(({ name: end, side, facing }) => [
      group(
        `${end} bearing`,
        part('Inner ring', ring(radius + 5, radius, 16), steel, [x, 0, side * 100]),
        part('Outer ring', ring(radius + 20, radius + 15, 16), steel, [x, 0, side * 100]),
        ...around(14, radius + 10).map((at, place) =>
          part(`Ball ${place + 1}`, bearingBall, brass, [x + at.x, at.y, side * 100]),
        ),
      ),
      group(
        `${end} cover`,
        part(
          'Bearing cover',
          side === out ? ring(radius + 42, radius + 6, 10) : rod(radius + 42, 10),
          lightBlue,
          [x, 0, side * 115],
        ),
        ...(side === out
          ? [part('Shaft seal', ring(radius + 6, radius, 10), rubber, [x, 0, side * 115])]
          : []),
        ...around(6, radius + 31).flatMap((at, place) => [
          part(`Washer M8 ${place + 1}`, smallWasher, steel, [x + at.x, at.y, side * 121]),
          part(`Hex bolt M8 ${place + 1}`, smallBolt, darkSteel, [x + at.x, at.y, side * 122], facing),
        ]),
      ),
    ]);
    // A shaft that leaves the housing is 320 long and shifted by 52, so with an out of 1 it runs
    // from -108 to 212; one that stays inside runs from -108 to 108. The factor 1.95 puts a spacer
    // between gear and wall: for a gear at 40, which ends at 65, it is centred on 78 and fills 66
    // to 90.
    return group(
      `${name} stage`,
      part(`${name} shaft`, rod(radius, out ? 320 : 216), steel, [x, 0, out * 52]),
      ...gears.flatMap(({ teeth, radius: size, z, paint }) => [
        part(`Gear ${teeth} teeth`, gear(teeth, size, radius, 50), paint, [x, 0, z]),
        part('Feather key', block(8, 8, 44), darkSteel, [x, radius, z]),
        part('Spacer', ring(radius + 6, radius, 24), darkSteel, [x, 0, z * 1.95]),
      ]),
      ...(out
        ? [
            part('Coupling', ring(radius + 22, radius, 40), red, [x, 0, out * 190]),
            part('Set screw', smallBolt, darkSteel, [x, radius + 22, out * 190], FACING.up),
          ]
        : []),
      ...ends,
    );
  }

  // The same radius as the outside of a bearing's outer ring, so that the bearing fills its hole;
  // change both together.
  const bores = SHAFTS.map(({ x, radius }) => ({ x, radius: radius + 20 }));
  // The walls are 300 high around the origin, so the base plate's top lies at -150 and the lid's
  // underside at 150. The left and right walls are 180 deep to fit between the inner faces of the
  // front and rear walls, at -90 and 90.
  const housing = group(
    'Housing',
    part('Base plate', block(680, 24, 300), blue, [0, -162, 0]),
    ...SIDES.map(({ name, side }) =>
      part(`${name} wall`, wall(580, 300, 20, bores), blue, [0, 0, side * 100]),
    ),
    part('Left wall', block(20, 300, 180), blue, [-280, 0, 0]),
    part('Right wall', block(20, 300, 180), blue, [280, 0, 0]),
    part('Oil sight glass', rod(20, 10), brass, [295, -70, 0], FACING.right),
    part('Oil drain plug', largeBolt, red, [290, -130, 0], FACING.right),
    part('Type plate', block(2, 60, 110), steel, [291, 60, 0]),
    ...[-48, 48].flatMap((z) =>
      [38, 82].map((y) => part('Rivet', rod(3, 4), brass, [292, y, z], FACING.right)),
    ),
    ...SIDES.flatMap(({ side }) =>
      [-275, -120, 40, 250].map((x) => part('Rib', block(10, 70, 30), blue, [x, -115, side * 125])),
    ),
  );

  // Ten a side, from x = -270 to 270 in steps of 60, along the middle of the front and rear walls.
  const lidBolts = SIDES.flatMap(({ side }) =>
    Array.from({ length: 10 }, (_, place) => ({ x: place * 60 - 270, z: side * 100 })),
  );
  const lid = group(
    'Lid',
    part('Inspection window', block(580, 10, 220), glass, [0, 155, 0]),
    part('Filler cap', rod(18, 12), brass, [-200, 166, 0], FACING.up),
    ...[-270, 270].map((x) => part('Lifting eye', ring(22, 12, 10), steel, [x, 180, 0])),
    part('Breather', rod(12, 30), red, [220, 175, 0], FACING.up),
    group(
      'Lid bolts',
      ...lidBolts.flatMap(({ x, z }, place) => [
        part(`Washer M8 ${place + 1}`, smallWasher, steel, [x, 161, z], FACING.up),
        part(`Hex bolt M8 ${place + 1}`, smallBolt, darkSteel, [x, 162, z], FACING.up),
      ]),
    ),
  );

  // Each foot is a stack around one bolt through the base plate, which fills -174 to -150. The
  // upper washer lies on top, up to the bolt's head at -147; below come the damper to -188, the
  // lower washer to -191 and then the nut. A thicker plate or damper moves everything beneath it.
  const feet = SIDES.flatMap(({ side }) => [-310, -110, 110, 310].map((x) => ({ x, z: side * 130 })));
  const mounting = group(
    'Mounting',
    ...feet.map(({ x, z }, place) =>
      group(
        `Foot ${place + 1}`,
        part('Hex bolt M16', largeBolt, darkSteel, [x, -147, z], FACING.up),
        part('Upper washer M16', ring(17, 8, 3), steel, [x, -148.5, z], FACING.up),
        part('Damper', ring(19, 8, 14), rubber, [x, -181, z], FACING.up),
        part('Lower washer M16', ring(17, 8, 3), steel, [x, -189.5, z], FACING.up),
        part('Hex nut M16', nut(16), darkSteel, [x, -197.5, z], FACING.up),
      ),
    ),
  );

  // The 300 parts are 20 in the housing, 45 in the lid, 65 in each of the three stages and 40 in
  // the mounting.
  return [housing, lid, ...SHAFTS.map(shaftOf), mounting];
}

/**
 * The content is ignored, as the model is drawn from the numbers above.
 */
export const convertGearbox = (_: Buffer, name: string, report: Report) =>
  toArchives((variant) => gearbox(STEPS[variant]), name, report);
