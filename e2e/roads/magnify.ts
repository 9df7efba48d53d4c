import { expect } from 'vitest';

import type { Person } from './person.ts';

const between = (distance: number) => [-1, 1].map((side, id) => ({ id, x: 180 + side * distance, y: 370 }));

/** On a phone: the page was magnified by accident, and two fingers make it small again. */
export async function makesPageSmall({ page }: Person) {
  const screen = await page.context().newCDPSession(page);
  const scale = () => page.evaluate(() => visualViewport!.scale);
  await screen.send('Emulation.setPageScaleFactor', { pageScaleFactor: 2 });
  await expect.poll(scale).toBe(2);
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: between(150) });
  for (let distance = 140; distance > 20; distance -= 10)
    await screen.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: between(distance) });
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await expect.poll(scale).toBe(1);
  await screen.detach();
}
