import { createHash } from 'node:crypto';

import sharp from 'sharp';

import type { Person } from './person.ts';

export type Pixel = [x: number, y: number];

export const viewerOf = ({ page }: Person) => page.locator('.cad-viewer');

export const tool = (somebody: Person, name: string) =>
  viewerOf(somebody).getByRole('button', { name, exact: true });

export const isViewerReady = ({ page }: Person) =>
  page.locator('#dddW-white[aria-busy="false"]').waitFor({ timeout: 60_000 });

export async function openModels({ page }: Person) {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name: '3D models' }).click();
}

export const library = ({ page }: Person) => page.getByRole('dialog', { name: '3D models' });

export const modelCard = (somebody: Person, name: string) =>
  library(somebody).getByRole('listitem', { name, exact: true });

export async function uploadModels(somebody: Person, files: Record<string, Buffer>) {
  await library(somebody).getByRole('button', { name: 'Upload files' }).click();
  const area = somebody.page.getByRole('dialog', { name: 'Upload files' });
  await area
    .locator('input[type=file]')
    .setInputFiles(
      Object.entries(files).map(([name, buffer]) => ({ name, buffer, mimeType: 'application/octet-stream' })),
    );
  for (const name of Object.keys(files))
    await somebody.page.locator('.cad-model', { hasText: name }).waitFor();
  await area.getByRole('progressbar').first().waitFor({ state: 'detached' });
  await area.getByRole('button', { name: 'Close' }).click();
}

/** The button that starts a model in the library. */
export const startButton = ({ page }: Person, model: string) =>
  page.getByRole('listitem', { name: model }).getByRole('button', { name: 'Start' });

/**
 * Hides all but the 3D scene. The control that has the focus would lose it if it were hidden, so it becomes transparent.
 * The cross and the frame that help with the keyboard go, too.
 */
const CANVAS_ALONE = `
  body * { visibility: hidden !important }
  #dddW-white *, :focus { visibility: visible !important }
  :focus:not(:has(#dddW-white), #dddW-white *) { opacity: 0 !important }
  #dddW-white .key-cross { display: none !important }
  #dddW-white :focus { outline: none !important }`;

/** Runs in the page. */
async function nextFrames(this: void) {
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
}

async function look({ page }: Person) {
  await page.evaluate(nextFrames);
  const { data, info } = await sharp(await page.screenshot({ style: CANVAS_ALONE }))
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  return {
    /** The same for the same picture. */
    print: createHash('sha1').update(data).digest('hex'),
    /** How many pixels have a colour. */
    count(isIt: (r: number, g: number, b: number) => boolean) {
      let count = 0;
      for (let at = 0; at < data.length; at += info.channels) {
        if (isIt(data[at]!, data[at + 1]!, data[at + 2]!)) count++;
      }
      return count;
    },
  };
}

/** What the canvas shows once nothing moves any more, without the bars over it. */
export async function pictureOf(somebody: Person) {
  let [before, now] = [await look(somebody), await look(somebody)];
  while (before.print !== now.print) [before, now] = [now, await look(somebody)];
  return now;
}

export async function dragMouse({ page }: Person, from: Pixel, to: Pixel, steps = 6) {
  await page.mouse.move(...from);
  await page.mouse.down();
  await page.mouse.move(...to, { steps });
  await page.mouse.up();
}

/** A finger along these points, lifted so many ms after it came down. */
export async function touch({ page }: Person, way: Pixel[], duration = 50) {
  const screen = await page.context().newCDPSession(page);
  const timestamp = Date.now() / 1000;
  for (const [step, [x, y]] of way.entries()) {
    const type = step === 0 ? 'touchStart' : 'touchMove';
    await screen.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y }], timestamp });
    await page.evaluate(nextFrames);
  }
  const end = { type: 'touchEnd' as const, touchPoints: [], timestamp: timestamp + duration / 1000 };
  await screen.send('Input.dispatchTouchEvent', end);
  await screen.detach();
}
