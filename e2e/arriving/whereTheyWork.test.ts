import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { arrive } from '../roads/arrivals.ts';
import { focusedName, stepTo } from '../roads/keyRoads.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { connect, enterServiceNumber, hangUpButton, isInConference, open, signIn } from '../roads/roads.ts';

const UPRIGHT = { width: 360, height: 740 };
const SIDEWAYS = { width: 740, height: 360 };
const KEY_GLASSES = { width: 640, height: 360, model: 'M400' };
const VOICE_GLASSES = { width: 854, height: 480, model: 'T21G' };

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

async function newcomer(device?: Parameters<typeof person>[1]) {
  const somebody = await person(platform.address, device);
  onTestFinished(somebody.leave);
  await somebody.page.goto('/');
  return somebody;
}

/** Runs in the page: whether all of the element shows, without scrolling and with nothing but a toast on it. */
function showsWhole(element: Element) {
  const { left, top, width, height } = element.getBoundingClientRect();
  return [top + 3, top + height - 3].every((y) => {
    const first = document.elementsFromPoint(left + width / 2, y).find((hit) => !hit.closest('.toast'));
    return element.contains(first ?? null);
  });
}

async function inSight(control: Locator) {
  await expect
    .poll(() => control.evaluate(showsWhole), { message: String(control), timeout: 15_000 })
    .toBe(true);
  return control;
}

const press = async (control: Locator) => (await inSight(control)).click();
const fill = async (field: Locator, text: string) => (await inSight(field)).fill(text);

async function readNumber({ widgets }: Person) {
  const read = async (name: string) => {
    const field = widgets.getByRole('textbox', { name }).and(widgets.locator(':not([value=""])'));
    return (await inSight(field)).inputValue();
  };
  return { number: await read('Service Number'), password: await read('Password') };
}

/** An expert at a desk takes up the number that the customer reads aloud. */
async function getsCalled(customer: Person) {
  const expert = await person(platform.address);
  onTestFinished(expert.leave);
  await open(expert);
  await signIn(expert);
  await expert.page.getByText('Provide Service').first().waitFor();
  await enterServiceNumber(expert, await readNumber(customer));
  await connect(expert);
  await isInConference(customer);
  await expert.seesMovingPicture();
  return expert;
}

test('on phones held sideways newcomers get into a call, and never scroll for a field or a button', async () => {
  const [customer, expert] = await Promise.all([newcomer(SIDEWAYS), newcomer(SIDEWAYS)]);
  const tile = ({ page }: Person, name: string) => page.getByRole('main').getByRole('button', { name });
  for (const { page } of [customer, expert]) await press(page.getByRole('button', { name: 'Save' }));
  await press(tile(customer, 'Get Service'));
  const { number, password } = await readNumber(customer);
  expect(await customer.page.evaluate(focusedName)).toBe('main');

  await press(tile(expert, 'Sign in'));
  await fill(expert.page.getByRole('textbox', { name: 'E-mail' }), 'expert@example.com');
  await fill(expert.page.getByRole('textbox', { name: 'Password' }), 'demo');
  await press(expert.page.locator('[type=submit]'));
  await press(tile(expert, 'Provide Service'));
  await fill(expert.widgets.getByRole('textbox', { name: 'Service Number' }), number);
  await fill(expert.widgets.getByRole('textbox', { name: 'Password' }), password);
  await inSight(expert.widgets.locator('[type=submit]'));
  const link = await connect(expert);
  await Promise.all([isInConference(customer), isInConference(expert)]);
  await inSight(hangUpButton(customer));

  const guest = await person(platform.address, SIDEWAYS);
  onTestFinished(guest.leave);
  await open(guest, link);
  for (const size of [SIDEWAYS, UPRIGHT]) {
    await guest.page.setViewportSize(size);
    await inSight(guest.widgets.getByRole('textbox', { name: 'Name' }));
    await inSight(guest.widgets.getByRole('button', { name: 'Agree' }));
  }

  await platform.order({ network: 'cut' });
  onTestFinished(() => platform.order({ network: 'restore' }));
  const bar = await expert.page.locator('.offline-notice').boundingBox();
  const stage = await expert.widgets.locator('.conference-ui-overlay').boundingBox();
  expect(stage!.y).toBeGreaterThanOrEqual(bar!.y + bar!.height);
  await inSight(hangUpButton(expert));
});

test('on a phone held sideways a form shows why it was not saved, and keeps what was written', async () => {
  const expert = await arrive(platform, { as: 'expert', ...SIDEWAYS });
  const { page } = expert;
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name: 'Profile' }).click();
  await page.getByRole('button', { name: 'Edit' }).click();
  const name = page.getByRole('textbox', { name: 'Name' });
  await name.fill('Erik the Expert');
  await page.route('**/api/users/**', (route) =>
    route.request().method() === 'GET' ? route.fallback() : route.fulfill({ status: 500 }),
  );
  await press(page.getByRole('button', { name: 'Save' }));
  await inSight(page.getByText('Saving did not work.'));
  expect(await name.inputValue()).toBe('Erik the Expert');
});

test('on glasses with keys a newcomer gets into a call, and only a step leads to hanging up', async () => {
  const worker = await newcomer(KEY_GLASSES);
  const { page } = worker;
  await stepTo(worker, 'Get Service');
  await page.keyboard.press('Enter');
  // The keys lead from the top bar into the screen, and out of it again.
  await stepTo(worker, 'input');
  await stepTo(worker, 'Language');
  await getsCalled(worker);

  await expect.poll(() => page.evaluate(focusedName), { timeout: 10_000 }).toBe('Snapshot');
  await stepTo(worker, 'Mute');
  await page.keyboard.press('Enter');
  await worker.widgets.getByRole('button', { name: 'Mute', pressed: true }).waitFor();

  await stepTo(worker, 'Hang up');
  await page.keyboard.press('Enter');
  await page.waitForURL((address) => address.pathname !== '/conference');
  await stepTo(worker, 'Language');
});

test('on voice glasses a newcomer gets into a call and out of it by the words shown', async () => {
  const worker = await newcomer(VOICE_GLASSES);
  const { page, widgets } = worker;
  const say = async (name: string) => {
    await widgets.getByRole('tooltip', { name, exact: true }).waitFor();
    await press(widgets.getByRole('button', { name, exact: true }));
  };
  await press(page.getByRole('button').filter({ hasText: 'Get Service' }));
  await getsCalled(worker);

  await say('Mute');
  await widgets.getByRole('button', { name: 'Mute', pressed: true }).waitFor();
  await say('Hang up');
  await page.waitForURL((address) => address.pathname !== '/conference');
  await press(page.getByRole('button', { name: 'Start page', exact: true }));
  await page.getByRole('button').filter({ hasText: 'Get Service' }).waitFor();
});
