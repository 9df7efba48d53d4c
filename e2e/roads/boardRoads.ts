import type { Person } from './person.ts';

/** In percent of the board as it shows. */
export type Spot = [x: number, y: number];

export const boardOf = ({ page }: Person) => page.locator('#whiteboard-image');

export const boardButton = ({ page }: Person, name: string) =>
  page.getByRole('button', { name, exact: true });

export async function press(somebody: Person, ...names: string[]) {
  for (const name of names) await boardButton(somebody, name).click();
}

/** Makes the expert's snapshot everybody's board, during a call. */
export async function openSnapshotOnBoard(expert: Person, ...others: Person[]) {
  await expert.widgets.getByRole('button', { name: 'Snapshot', exact: true }).click();
  await expert.widgets.getByRole('button', { name: 'Open in whiteboard' }).click();
  await Promise.all([expert, ...others].map((somebody) => boardOf(somebody).waitFor()));
}

export async function onScreen(somebody: Person, [left, top]: Spot) {
  const { x, y, width, height } = (await boardOf(somebody).boundingBox())!;
  return { x: x + (left / 100) * width, y: y + (top / 100) * height };
}

export async function drag(somebody: Person, from: Spot, to: Spot, steps = 5) {
  const { mouse } = somebody.page;
  const [start, end] = [await onScreen(somebody, from), await onScreen(somebody, to)];
  await mouse.move(start.x, start.y);
  await mouse.down();
  await mouse.move(end.x, end.y, { steps });
  await mouse.up();
}

/** Each finger goes from its first spot to its second. */
export async function swipe(somebody: Person, ...fingers: [Spot, Spot][]) {
  const screen = await somebody.page.context().newCDPSession(somebody.page);
  const at = (end: 0 | 1) =>
    Promise.all(fingers.map(async (way, id) => ({ id, ...(await onScreen(somebody, way[end])) })));
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: await at(0) });
  await screen.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: await at(1) });
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await screen.detach();
}

export const colorAt = (somebody: Person, spot: Spot) =>
  boardOf(somebody).evaluate((canvas: HTMLCanvasElement, [x, y]) => {
    const { data } = canvas
      .getContext('2d')!
      .getImageData((x * canvas.width) / 100, (y * canvas.height) / 100, 1, 1);
    return `#${[...data.slice(0, 3)].map((part) => part.toString(16).padStart(2, '0')).join('')}`;
  }, spot);
