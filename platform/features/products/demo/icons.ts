/** Middle tones, which stand on a light and on a dark ground. */
const STEEL = '#8795a1';
const DARK = '#5b6b7a';
const BLUE = '#3f7fd0';
const AMBER = '#e8a317';

/**
 * Positions and sizes are units of the 64 by 64 view box that `drawIcon` sets, with x and y at the
 * top left corner. `round` is the corner radius.
 */
const box = (fill: string, x: number, y: number, width: number, height: number, round = 1.5) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${round}" fill="${fill}"/>`;
const disc = (fill: string, x: number, y: number, radius: number) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"/>`;
/**
 * Takes SVG path data and leaves the shape unfilled. The round caps add half the width at each
 * end: 'M45 32V20' with a width of 3 reaches from 18.5 to 33.5.
 */
const line = (stroke: string, width: number, path: string) =>
  `<path d="${path}" fill="none" stroke="${stroke}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;
/**
 * The teeth are the dashes of a thick ring. `pathLength` declares the circumference to be twice
 * the number of teeth, so dashes and gaps of length 1 alternate evenly: 11 teeth make 22 units.
 * The ring is centred on the radius, and the disc drawn over it hides its inner half, so a radius
 * of 15 gives teeth that reach to 18.5.
 */
const wheel = (color: string, x: number, y: number, radius: number, teeth: number) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="none" stroke="${color}" stroke-width="7" pathLength="${2 * teeth}" stroke-dasharray="1"/>` +
  disc(color, x, y, radius) +
  disc(DARK, x, y, radius / 3);

/**
 * Spans 4 to 60 across and 54 to 59 down.
 */
const FLOOR = box(DARK, 4, 54, 56, 5);

/**
 * SVG paints in list order, so later parts cover earlier ones. The columns of the press run from
 * 12 to 55; its blue head hides their tops and the floor, drawn last, hides their feet.
 */
const SHAPES = {
  press: [
    box(STEEL, 13, 12, 6, 43),
    box(STEEL, 45, 12, 6, 43),
    box(DARK, 29, 16, 6, 12),
    box(BLUE, 9, 5, 46, 13),
    box(AMBER, 21, 27, 22, 8),
    box(BLUE, 21, 46, 22, 8),
    FLOOR,
  ],
  brake: [
    box(STEEL, 8, 14, 6, 41),
    box(STEEL, 50, 14, 6, 41),
    box(BLUE, 5, 9, 54, 15),
    `<path d="M25 24h14l-7 13z" fill="${DARK}"/>`,
    line(AMBER, 3, 'M19 34l13 8 13-8'),
    box(BLUE, 18, 46, 28, 8),
    FLOOR,
  ],
  lathe: [
    box(BLUE, 6, 16, 17, 38),
    box(STEEL, 23, 43, 35, 11),
    box(DARK, 23, 22, 6, 16),
    box(AMBER, 29, 27, 19, 6),
    box(BLUE, 48, 24, 9, 19),
    box(AMBER, 10, 21, 9, 6),
    FLOOR,
  ],
  mill: [
    box(STEEL, 40, 10, 14, 45),
    box(BLUE, 15, 6, 39, 16),
    box(DARK, 20, 22, 10, 7),
    line(AMBER, 3, 'M25 30v6'),
    box(AMBER, 17, 40, 16, 4),
    box(BLUE, 7, 44, 33, 6),
    FLOOR,
  ],
  powerUnit: [
    line(AMBER, 3, 'M45 32V20'),
    box(STEEL, 14, 9, 16, 24, 3),
    line(DARK, 1.5, 'M18 13v15M22 13v15M26 13v15'),
    box(BLUE, 7, 31, 50, 23),
    disc(AMBER, 45, 16, 7),
    line(DARK, 2, 'M45 16l3-3'),
    box(AMBER, 12, 37, 4, 12),
    FLOOR,
  ],
  pump: [
    box(STEEL, 27, 9, 10, 14),
    box(DARK, 23, 7, 18, 4),
    box(STEEL, 6, 31, 14, 10),
    box(DARK, 4, 27, 4, 18),
    box(STEEL, 24, 46, 20, 9),
    disc(BLUE, 34, 35, 17),
    disc(AMBER, 34, 35, 6),
    FLOOR,
  ],
  gearbox: [wheel(BLUE, 23, 39, 15, 11), wheel(AMBER, 47, 18, 10, 8)],
  motor: [
    box(AMBER, 48, 32, 12, 5),
    box(STEEL, 23, 12, 14, 9),
    box(DARK, 6, 23, 8, 23, 3),
    box(STEEL, 17, 47, 26, 8),
    box(BLUE, 12, 20, 38, 29, 4),
    line(STEEL, 2, 'M18 27h26M18 34.5h26M18 42h26'),
    FLOOR,
  ],
  conveyor: [
    line(STEEL, 4, 'M15 44v11M49 44v11'),
    box(BLUE, 4, 34, 56, 12, 6),
    ...[11, 25, 39, 53].map((x) => disc(STEEL, x, 40, 3.5)),
    box(AMBER, 13, 18, 16, 15),
    box(AMBER, 36, 23, 13, 10),
    FLOOR,
  ],
  robot: [
    line(AMBER, 8, 'M24 46L15 24l25-12'),
    line(STEEL, 4, 'M40 12l11 11'),
    line(DARK, 2.5, 'M45 32v-7h12v7'),
    disc(DARK, 15, 24, 5),
    disc(DARK, 40, 12, 4.5),
    box(BLUE, 13, 44, 23, 10, 3),
    FLOOR,
  ],
  curtain: [
    ...[14, 22, 30, 38, 46].map((y) => line('#e2574c', 1.5, `M15 ${y}h34`)),
    box(AMBER, 8, 7, 8, 47),
    box(AMBER, 48, 7, 8, 47),
    FLOOR,
  ],
};

/**
 * Taken from the keys, so the catalogue stops compiling when a drawing it uses is renamed or
 * removed.
 */
export type DemoIcon = keyof typeof SHAPES;

/**
 * The size is four times the view box and matches the width and height that `avatarOf` in demo.ts
 * records. The namespace is needed because the drawing is stored as a file of its own.
 */
export const drawIcon = (name: DemoIcon) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64" width="256" height="256">${SHAPES[name].join('')}</svg>`;
