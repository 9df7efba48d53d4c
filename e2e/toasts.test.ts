import { afterAll, beforeAll, expect, test } from 'vitest';

import { openDrawer } from './roads/inCall.ts';
import { type LocalPlatform, startPlatform } from './roads/localPlatform.ts';
import { person } from './roads/person.ts';
import { startCall } from './roads/roads.ts';

let platform: LocalPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

/** Runs before the page's own code: a toast's time is never up, so that a slow machine does not miss it. */
function keepToasts() {
  // Long ones stay longer.
  const isToastTime = (time: number) => time >= 3420 && time < 10_000;
  window.setTimeout = new Proxy(window.setTimeout, {
    apply: (original, self, args) => (isToastTime(args[1]) ? 0 : Reflect.apply(original, self, args)),
  });
}

/** Runs in the page: the controls and titles that a finger would reach if the toast were not there. */
function findCovered() {
  const toast = document.querySelector('.toast');
  if (!toast) return ['no toast'];
  const { left, right, top, bottom } = toast.getBoundingClientRect();
  const covered = new Set<string>();
  for (let x = left + 2; x < right; x += 8) {
    for (let y = top + 2; y < bottom - 1; y += 4) {
      const below = document.elementsFromPoint(x, y).find((element) => !toast.contains(element));
      const control = below?.closest('a, button, input, select, .dialog-heading');
      if (control) covered.add(control.ariaLabel ?? control.textContent);
    }
  }
  return [...covered];
}

test.for([
  { width: 1280, height: 800 },
  { width: 360, height: 740 },
  { width: 740, height: 360 },
])('a toast covers nothing that one presses at $width x $height', async (size, { onTestFinished }) => {
  const visitor = await person(platform.address, size);
  onTestFinished(visitor.leave);
  const { page } = visitor;
  await page.addInitScript(keepToasts);
  const save = page.getByRole('dialog').getByRole('button', { name: 'Save' });

  // Every load measures the line, and tells the quality in a toast.
  for (const [path, landmark] of [
    ['/', save],
    ['/', page.getByRole('button', { name: 'Get Service' }).first()],
    ['/login', page.getByRole('textbox', { name: 'E-mail' })],
  ] as const) {
    await page.goto(path);
    await landmark.waitFor();
    await page.locator('.toast').waitFor();
    await expect.poll(() => page.evaluate(findCovered), { message: path }).toEqual([]);
    if (landmark === save) await save.click();
  }
});

test("in a call a toast covers neither the toolbar nor the screen's notice", async ({ onTestFinished }) => {
  const phone = { width: 360, height: 740 };
  const [customer, expert] = await Promise.all([person(platform.address, phone), person(platform.address)]);
  onTestFinished(async () => void (await Promise.all([customer.leave(), expert.leave()])));
  await customer.page.addInitScript(keepToasts);
  await startCall(customer, expert);
  await platform.order({ media: 'stop' });
  onTestFinished(() => platform.order({ media: 'start' }));
  const notice = customer.widgets.getByText('The audio connection was interrupted.');

  /** The toolbar stands below the notice. */
  async function roomAboveNotice() {
    const [toast, below] = await Promise.all([
      customer.page.locator('.toast').boundingBox(),
      notice.boundingBox(),
    ]);
    return below!.y - toast!.y - toast!.height;
  }
  await expect.poll(roomAboveNotice, { timeout: 20_000 }).toBeGreaterThanOrEqual(0);

  // Above a drawer the notice stays in sight, and off its field. Only what takes presses can be found at a point.
  const field = (await openDrawer(customer, 'Chat')).getByRole('textbox');
  await customer.page.frame('rc-frame')!.addStyleTag({ content: '.notice { pointer-events: auto }' });
  await notice.hover();
  await field.hover();
});
