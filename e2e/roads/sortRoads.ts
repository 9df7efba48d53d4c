import type { Locator } from 'playwright-core';

import type { Person } from './person.ts';

/** Moves an item one place down. */
export async function sortByKeys({ page, widgets }: Person, handle: Locator) {
  await handle.press('Space');
  await widgets.getByText('Picked up at').waitFor({ state: 'attached' });
  await page.keyboard.press('ArrowDown');
  await widgets.getByText('Moved to position').waitFor({ state: 'attached' });
  await page.keyboard.press('Space');
  await widgets.getByText('Put down at').waitFor({ state: 'attached' });
}

/** Lifts an item with a finger, which then goes to the height that `findEnd` tells, and lets go. */
async function drag({ page, widgets }: Person, handle: Locator, findEnd: () => Promise<number>) {
  await handle.hover();
  const [from, end] = [(await handle.boundingBox())!, await findEnd()];
  const screen = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: from.x + 24, y: y + 24 }] : [] });
  await touch('touchStart', from.y);
  await widgets.getByText('Picked up at').waitFor({ state: 'attached' });
  await touch('touchMove', (from.y + end) / 2);
  await touch('touchMove', end);
  await widgets.getByText('Moved to position').waitFor({ state: 'attached' });
  await touch('touchEnd');
  await widgets.getByText('Put down at').waitFor({ state: 'attached' });
}

/** Drags an item to the place of the one `below`. */
export async function sortByFinger(somebody: Person, handle: Locator, below: Locator) {
  // After the last drop a row may still glide across this one, and the search for a free spot would scroll the list.
  await handle.evaluate(() => {
    const glides = document.getAnimations().filter((animation) => animation instanceof CSSTransition);
    return Promise.allSettled(glides.map(({ finished }) => finished));
  });
  // Near the edge the list would scroll on while the finger rests, by more on a slow machine.
  await below.evaluate((grip) => grip.scrollIntoView({ block: 'center' }));
  await drag(somebody, handle, async () => (await below.boundingBox())!.y);
}

/** Drags an item as people do: from where the page stands, and too far. */
export const letGoBelow = (somebody: Person, handle: Locator, list: Locator) =>
  drag(somebody, handle, async () => {
    const { y, height } = (await list.boundingBox())!;
    return y + height + 24;
  });
