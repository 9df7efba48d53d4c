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

/** Drags an item to the place of the one `below`. */
export async function sortByFinger({ page, widgets }: Person, handle: Locator, below: Locator) {
  // After the last drop a row may still glide across this one, and the search for a free spot would scroll the list.
  await handle.evaluate(() => {
    const glides = document.getAnimations().filter((animation) => animation instanceof CSSTransition);
    return Promise.allSettled(glides.map(({ finished }) => finished));
  });
  // Near the edge the list would scroll on while the finger rests, by more on a slow machine.
  await below.evaluate((grip) => grip.scrollIntoView({ block: 'center' }));
  await handle.hover();
  const [from, to] = [(await handle.boundingBox())!, (await below.boundingBox())!];
  const screen = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: from.x + 24, y: y + 24 }] : [] });
  await touch('touchStart', from.y);
  await widgets.getByText('Picked up at').waitFor({ state: 'attached' });
  await touch('touchMove', (from.y + to.y) / 2);
  await touch('touchMove', to.y);
  await widgets.getByText('Moved to position').waitFor({ state: 'attached' });
  await touch('touchEnd');
  await widgets.getByText('Put down at').waitFor({ state: 'attached' });
}
