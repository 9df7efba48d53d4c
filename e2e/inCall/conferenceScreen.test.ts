import axe from 'axe-core';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { ROLES } from '../../src/protocol/user.ts';
import { shellOf } from '../roads/client.ts';
import { openDrawer, tapLine } from '../roads/inCall.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { hangUpButton, startCall } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

type Equipment = Parameters<typeof person>[1];

/** The customer shows the picture. */
async function call(
  customers?: Equipment,
  experts?: Equipment,
  prepare?: (somebody: Person) => Promise<unknown>,
) {
  const [customer, expert] = await Promise.all([
    person(platform.address, customers),
    person(platform.address, experts),
  ]);
  onTestFinished(async () => void (await Promise.all([customer.leave(), expert.leave()])));
  if (prepare) await Promise.all([customer, expert].map(prepare));
  await startCall(customer, expert);
  return { customer, expert };
}

const screenOf = ({ page }: Person) => page.frame('rc-frame')!;
const button = ({ widgets }: Person, name: string, pressed?: boolean) =>
  widgets.getByRole('button', { name, exact: true, pressed });
const soon = { timeout: 15_000 };

/** Runs in the frame: where the picture is drawn, between its bars and with its zoom. */
function drawnPicture() {
  const video = document.querySelector('video')!;
  const box = video.getBoundingClientRect();
  const scale = Math.min(box.width / video.videoWidth, box.height / video.videoHeight);
  const [width, height] = [video.videoWidth * scale, video.videoHeight * scale];
  return {
    left: box.left + (box.width - width) / 2,
    top: box.top + (box.height - height) / 2,
    width,
    height,
  };
}

/** Runs in the frame. A ripple is gone after a second, so each is noted as it comes. */
function noteRipples() {
  const noted: { x: number; y: number; size: number }[] = [];
  addEventListener('animationstart', ({ target }) => {
    if (!(target instanceof HTMLElement) || !target.matches('.pointer')) return;
    target.getAnimations()[0]?.finish();
    const { left, top, width } = target.getBoundingClientRect();
    noted.push({ x: left + width / 2, y: top + width / 2, size: width });
  });
  return noted;
}

async function pointing(somebody: Person) {
  const frame = screenOf(somebody);
  await frame.locator('.pointer-area').click({ trial: true });
  const noted = await frame.evaluateHandle(noteRipples);
  return {
    async placeOf(x: number, y: number): Promise<[number, number]> {
      const { left, top, width, height } = await frame.evaluate(drawnPicture);
      return [left + x * width, top + y * height];
    },
    /** The ripples since the last look, as shares of the picture. */
    async next() {
      await frame.waitForFunction((ripples) => ripples.length > 0, noted);
      const { left, top, width, height } = await frame.evaluate(drawnPicture);
      const ripples = await noted.evaluate((all) => all.splice(0));
      return ripples.map(({ x, y, size }) => ({ x: (x - left) / width, y: (y - top) / height, size }));
    },
  };
}

test('the pointer lands on the same spot for both, in windows of different shape and with zoom', async () => {
  const { customer, expert } = await call({ width: 360, height: 740 }, { width: 1280, height: 600 });
  const [onPhone, atDesk] = await Promise.all([pointing(customer), pointing(expert)]);
  const { mouse } = expert.page;
  const bothSee = async (x: number, y: number) => {
    const ripple = { x: expect.closeTo(x, 2), y: expect.closeTo(y, 2), size: expect.closeTo(80, 0) };
    expect(await Promise.all([onPhone.next(), atDesk.next()])).toEqual([[ripple], [ripple]]);
  };

  await mouse.click(40, 300);
  await mouse.click(...(await atDesk.placeOf(0.2, 0.7)));
  await bothSee(0.2, 0.7);

  const unzoomed = await screenOf(expert).evaluate(drawnPicture);
  const zoom = async () => {
    await mouse.wheel(0, -100);
    return (await screenOf(expert).evaluate(drawnPicture)).width / unzoomed.width;
  };
  await expect.poll(zoom, { ...soon, interval: 20 }).toBeGreaterThan(1.95);
  // Moving the zoomed picture points at nothing.
  await mouse.down();
  await mouse.move(300, 340, { steps: 5 });
  await mouse.up();
  await mouse.click(...(await atDesk.placeOf(0.4, 0.65)));
  await bothSee(0.4, 0.65);
  await customer.page.mouse.click(...(await onPhone.placeOf(0.3, 0.6)));
  await bothSee(0.3, 0.6);
});

test('the picture goes from camera to screen and from hand to hand', async () => {
  const { customer, expert } = await call();
  const shownSurface = (somebody: Person) =>
    screenOf(somebody).evaluate(() =>
      (window.mediaConnections ?? [])
        .flatMap((connection) => (connection.connectionState === 'closed' ? [] : connection.getSenders()))
        .flatMap(({ track }) => (track?.kind === 'video' && track.readyState === 'live' ? [track] : []))
        .map((track) => (track.getSettings().displaySurface ? 'screen' : 'camera')),
    );
  async function takes(sender: Person, what: 'screen' | 'camera', viewer: Person) {
    const name = what === 'screen' ? 'Share screen' : 'Video';
    await button(sender, name, false).click();
    await button(sender, name, true).waitFor();
    await expect.poll(() => Promise.all([sender, viewer].map(shownSurface)), soon).toEqual([[what], []]);
    await viewer.seesMovingPicture();
  }

  await takes(expert, 'screen', customer);
  await takes(customer, 'camera', expert);
  await takes(expert, 'camera', customer);
  await takes(expert, 'screen', customer);
  await takes(expert, 'camera', customer);
  await takes(expert, 'screen', customer);

  await button(expert, 'Share screen', true).click();
  await expect.poll(() => shownSurface(expert), soon).toEqual([]);
  await button(customer, 'Claim video').click();
  await expert.seesMovingPicture();
});

test.each(['android', 'ios'] as const)('the expert lights up what a phone shows: %s', async (host) => {
  const { customer, expert } = await call({ host, width: 740, height: 360 });
  const isLightOn = () => customer.page.evaluate(() => window.standIns.isLightOn);
  await button(expert, 'Flashlight', false).click();
  await expect.poll(isLightOn, soon).toBe(true);
  await button(customer, 'Flashlight', true).click();
  await expect.poll(isLightOn, soon).toBe(false);

  // The sender may see their picture later than the other side.
  const [atDesk] = await Promise.all([pointing(expert), pointing(customer)]);
  await customer.page.mouse.click(370, 180);
  expect(await atDesk.next()).toMatchObject([{ x: expect.closeTo(0.5, 2), y: expect.closeTo(0.5, 2) }]);

  await button(customer, 'Flashlight', false).click();
  await expect.poll(isLightOn, soon).toBe(true);
  await button(expert, 'Video', false).click();
  await expect.poll(isLightOn, soon).toBe(false);
});

test("the iOS app's picture shows through the page, and goes with its sender", async () => {
  const { customer, expert } = await call({ host: 'ios', width: 360, height: 740 });
  async function colorBeside() {
    const spot = await customer.page.screenshot({ clip: { x: 2, y: 370, width: 1, height: 1 } });
    const [red = 0, green = 0, blue = 0] = await sharp(spot).raw().toBuffer();
    return [red, green, blue] as const;
  }
  /** The camera's picture is green; the stage and the page are not. */
  async function showsPicture() {
    const [red, green] = await colorBeside();
    return green > red + 50;
  }
  await expect.poll(showsPicture, soon).toBe(true);
  await customer.widgets.locator('#ios-pointer-div').click();
  await button(expert, 'Video', false).click();
  await customer.seesMovingPicture();
  await button(expert, 'Video', true).click();
  await button(customer, 'Claim video').waitFor();
  // The app's own ground may be as light as the page.
  await expect.poll(colorBeside, soon).toEqual([0, 0, 0]);
});

/** Runs in the frame: the controls and words that lie on each other, beyond the window, or are too small for gloves. */
function findCrowding() {
  const parts = [
    ...document.querySelectorAll<HTMLElement>(
      '.floating-toolbar button, [role=tooltip], .timer, .sender-label, .hand-reaction, .notice, .conference-center-info-wrapper > *',
    ),
  ].map((part) => ({ part, name: part.ariaLabel ?? part.innerText, box: part.getBoundingClientRect() }));
  return parts.flatMap(({ part, name, box }, place) => [
    ...(box.left < 0 || box.top < 0 || box.right > innerWidth || box.bottom > innerHeight
      ? [`${name} is cut off`]
      : []),
    ...(part.matches('button') && Math.min(box.width, box.height) < 47.5 ? [`${name} is too small`] : []),
    ...parts
      .slice(place + 1)
      .filter(({ box: other }) => Math.min(box.right, other.right) - Math.max(box.left, other.left) > 0.5)
      .filter(({ box: other }) => Math.min(box.bottom, other.bottom) - Math.max(box.top, other.top) > 0.5)
      .map((other) => `${name} lies on ${other.name}`),
  ]);
}

async function passesAxe(somebody: Person, what: string) {
  const frame = screenOf(somebody);
  await frame.waitForFunction(() => !document.querySelector('.resolve-loader-wrapper'));
  await frame.evaluate(axe.source);
  const faults = await frame.evaluate(async () => {
    const scene = [...document.querySelectorAll('[aria-modal=true]')].at(-1) ?? document.body;
    const fading = document
      .getAnimations()
      .filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity);
    await Promise.allSettled(fading.map(({ finished }) => finished));
    const { violations } = await (window as unknown as { axe: typeof axe }).axe.run(scene);
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
  });
  expect(faults, what).toEqual([]);
}

const announce = ({ page }: Person) =>
  page.route('**/api/announcements/active*', (route) => {
    const record = { _id: 'a', title: 'Maintenance', text: 'Tonight', start: '2020-01-01', inCall: true };
    return route.fulfill({ json: [{ ...record, roles: [...ROLES] }] });
  });

/** Runs in the shell's page. */
function announcementCovers() {
  const [bar, screen] = ['.announcement', 'iframe'].map((part) =>
    document.querySelector(part)!.getBoundingClientRect(),
  );
  return bar!.right > screen!.left && bar!.bottom > screen!.top;
}

test.each([
  ['with keys', { width: 640, height: 360, model: 'M400' }],
  ['with voice', { width: 854, height: 480, model: 'T21G' }],
])('on glasses %s and on a phone nothing overlaps, and hanging up is always there', async (_, glasses) => {
  const lines = new Map<Person, Awaited<ReturnType<typeof tapLine>>>();
  const { customer, expert } = await call(glasses, {}, async (somebody) => {
    await announce(somebody);
    lines.set(somebody, await tapLine(somebody));
  });
  async function isUncrowded() {
    for (const size of [
      { width: 568, height: 320 },
      { width: 360, height: 740 },
      { width: 740, height: 360 },
    ]) {
      await expert.page.setViewportSize(size);
      await expect.poll(() => screenOf(expert).evaluate(findCrowding), soon).toEqual([]);
      await hangUpButton(expert).click({ trial: true });
      expect(await expert.page.evaluate(announcementCovers)).toBe(false);
      await openDrawer(expert, 'Chat');
      await hangUpButton(expert).click({ trial: true });
      await expert.page.keyboard.press('Escape');
    }
    await expect.poll(() => screenOf(customer).evaluate(findCrowding), soon).toEqual([]);
    await hangUpButton(customer).click({ trial: true });
  }

  for (const somebody of [customer, expert]) await button(somebody, 'Hand').click();
  await expert.widgets.getByRole('region', { name: 'Rise hand' }).getByText(',').waitFor();
  await isUncrowded();
  await passesAxe(customer, 'the glasses');
  // Above a button may stand the word that the wearer has to say.
  const [shell, hand] = [await shellOf(customer.page), button(customer, 'Hand').locator('..')];
  await shell.evaluate(({ toast }) => toast.show({ text: 'views.main.text.notification.callEnded' }));
  const [toast, word] = await Promise.all([
    customer.page.locator('.toast').boundingBox(),
    hand.boundingBox(),
  ]);
  expect(toast!.y + toast!.height).toBeLessThanOrEqual(word!.y);
  expect(await button(customer, 'Chat').or(button(customer, 'Main menu')).count()).toBe(0);

  await button(customer, 'Video').click();
  await button(expert, 'Claim video').waitFor();
  await isUncrowded();
  const message = 'It leaks. '.repeat(60);
  await lines.get(expert)!([{ name: 'chat', params: { message }, destination: 'me' }]);
  await customer.widgets.locator('.notice', { hasText: message.trim() }).waitFor();
  await hangUpButton(customer).click({ trial: true });
});

test('drawers, further options and the question for remote access work by keyboard', async () => {
  const { customer, expert } = await call({}, { width: 299, height: 740 });
  const { page, widgets } = expert;
  await passesAxe(expert, 'the call');
  for (const name of ['Chat', 'Participants', 'Notes', 'additional options']) {
    await button(expert, name).press('Enter');
    const opened = widgets.getByRole('dialog', { name });
    await opened.waitFor();
    await passesAxe(expert, name);
    for (let step = 0; step < 12; step++) await page.keyboard.press('Tab');
    expect(await opened.locator(':focus').count(), name).toBe(1);
    await page.keyboard.press('Escape');
    await opened.waitFor({ state: 'hidden' });
    await button(expert, name).and(widgets.locator(':focus')).waitFor();
  }

  const question = customer.widgets.getByRole('dialog', { name: 'Remote access requested' });
  await button(expert, 'Participants').press('Enter');
  await button(expert, 'More actions').last().press('Enter');
  await widgets.getByRole('menuitem', { name: 'Connection settings' }).press('Enter');
  for (const answer of ['Decline', 'Agree']) {
    await button(expert, 'Request permissions').press('Enter');
    await question.waitFor();
    await passesAxe(customer, 'the question');
    await question.getByRole('button', { name: answer }).press('Enter');
    await question.waitFor({ state: 'hidden' });
  }
  await widgets.getByRole('combobox', { name: 'Microphone', disabled: false }).waitFor();
});
