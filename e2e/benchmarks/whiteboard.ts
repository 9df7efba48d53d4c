/*
 * Measures two things about a whiteboard shared by two people in a call: how long a stroke takes
 * to reach the other's board, and how long a frame lasts while somebody draws on a full one. The
 * delays are taken first, one real drag at a time, and those strokes count towards the shapes that
 * fill the board for the second figure. The functions marked as running in a page are sent there
 * by Playwright, so they can't use anything from this module.
 */
import { boardOf, drag, openSnapshotOnBoard } from '../roads/boardRoads.ts';
import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';

const STROKES = 11;
const SHAPES = 500;

/** Runs in a page. Both browsers read the same machine's clock. */
const nextRelease = (canvas: HTMLCanvasElement) => ({
  time: new Promise<number>((resolve) =>
    addEventListener('pointerup', ({ target }) => target === canvas && resolve(Date.now()), true),
  ),
});

/** Runs in a page: when the next line is drawn on any canvas. */
const nextLine = () => ({
  time: new Promise<number>((resolve) => {
    const { prototype } = CanvasRenderingContext2D;
    const { quadraticCurveTo } = prototype;
    prototype.quadraticCurveTo = function (...points) {
      // The original method is put back before it draws, so just one line is timed and the next
      // round can patch a clean prototype.
      Object.assign(prototype, { quadraticCurveTo });
      quadraticCurveTo.apply(this, points);
      resolve(Date.now());
    };
  }),
});

/** Runs in a page: strokes of thirty points each, no faster than the platform takes them. */
async function scribble(canvas: HTMLCanvasElement, count: number) {
  const { left, top, width, height } = canvas.getBoundingClientRect();
  const send = (type: string, x: number, y: number) =>
    canvas.dispatchEvent(new PointerEvent(type, { clientX: left + x * width, clientY: top + y * height }));
  for (let shape = 0; shape < count; shape++) {
    // Spreads the shapes from a tenth of the height towards nine tenths: with a count of 489,
    // shape 0 starts at 0.1 and shape 488 at about 0.898.
    const y = 0.1 + (0.8 * shape) / count;
    send('pointerdown', 0.1, y);
    for (let point = 0; point < 30; point++)
      send('pointermove', 0.1 + point / 40, y + Math.sin(point + shape) / 20);
    send('pointerup', 0.9, y);
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  }
}

/** Runs in a page. */
function watchFrames() {
  const seen = { longest: 0 };
  const next = (last: number) =>
    requestAnimationFrame((now) => {
      seen.longest = Math.max(seen.longest, now - last);
      next(now);
    });
  requestAnimationFrame(next);
  return seen;
}

benchmark(import.meta.url, async (platform) => {
  const [customer, expert] = await Promise.all([person(platform.address), person(platform.address)]);
  await startCall(customer, expert);
  await openSnapshotOnBoard(expert, customer);

  const delays: number[] = [];
  while (delays.length < STROKES) {
    const release = await boardOf(expert).evaluateHandle(nextRelease);
    const line = await customer.page.evaluateHandle(nextLine);
    await drag(expert, [20, 50], [80, 50]);
    delays.push((await line.evaluate(({ time }) => time)) - (await release.evaluate(({ time }) => time)));
  }
  delays.sort((one, other) => one - other);
  // The median: of 11 sorted delays the one at index 5, so a single slow stroke doesn't move the
  // figure.
  print("From the release of a stroke to the other's board", delays[Math.floor(STROKES / 2)]!, 'ms');

  // Adds 489 shapes to the 11 strokes already drawn, which makes the 500 named in the printed
  // line.
  await boardOf(expert).evaluate(scribble, SHAPES - STROKES);
  const frames = await expert.page.evaluateHandle(watchFrames);
  await drag(expert, [10, 20], [90, 80], 120);
  print(
    `The longest frame while drawing on ${SHAPES} shapes`,
    await frames.evaluate(({ longest }) => longest),
    'ms',
  );
  await Promise.all([customer.leave(), expert.leave()]);
});
