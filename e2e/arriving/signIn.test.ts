/*
 * Checks signing in, what people are told when it or the connection fails, and how reload and Back
 * behave. The tests share one platform, but each gets a new person with the start page open, so no
 * sign-in carries over to the next.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';

import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { open, signIn } from '../roads/roads.ts';

let platform: LocalPlatform;
let expert: Person;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

beforeEach(async () => {
  expert = await person(platform.address);
  await open(expert);
});
afterEach(() => expert.leave());

test('a reload returns to the same page, still signed in', async () => {
  const { page, widgets } = expert;
  await signIn(expert);
  await page.getByText('Provide Service').first().click();
  await page.waitForURL('**/provide-service');
  await page.reload();
  // The field shows only after the page has loaded again; without this wait the path might be read
  // too early.
  await widgets.getByRole('textbox', { name: 'Service Number' }).waitFor();
  expect(new URL(page.url()).pathname).toBe('/provide-service');
});

test('a wrong password, a wrong service password and a lost server are told in words', async () => {
  const { page, widgets } = expert;
  await signIn(expert, 'expert@example.com', 'wrong');
  await page.getByText('E-mail or password is wrong').waitFor();

  // Signs in on the same page after the failure, so the form must still be usable.
  await signIn(expert);
  await page.getByText('Provide Service').first().click();
  await widgets.getByRole('textbox', { name: 'Service Number' }).fill('123456789');
  await widgets.getByRole('textbox', { name: 'Password' }).fill('12345');
  await page.keyboard.press('Enter');
  await widgets.getByText('Wrong combination').waitFor();

  await platform.order({ network: 'cut' });
  await page.getByText('No connection').first().waitFor();
  // Restored within the test, because the next one uses the same platform. The notice has to go
  // away without a reload.
  await platform.order({ network: 'restore' });
  await page.getByText('No connection').first().waitFor({ state: 'hidden' });
});

test('Back closes the menu first, then leaves the page', async () => {
  const { page } = expert;
  await page.getByText('Get Service').first().click();
  await page.waitForURL('**/get-service');
  await page.getByRole('button', { name: 'Menu' }).click();
  const menu = page.locator('dialog.side-panel');
  await menu.waitFor();
  await page.evaluate(() => history.back());
  await menu.waitFor({ state: 'hidden' });
  // The address is still the same after the first Back, so that step was spent on the menu. Only
  // the second one reaches the start page.
  await page.waitForURL('**/get-service');
  await page.evaluate(() => history.back());
  await page.waitForURL(`${platform.address}/`);
});
